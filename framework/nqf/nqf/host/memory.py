"""What the host has told is kept until somebody may have changed it."""

import functools

_questions = []


def kept(question):
    """Makes the function ask the host only once for the same arguments, until forget()."""
    question = functools.cache(question)
    _questions.append(question)
    return question


def decided(question):
    """Like kept, and a failure is kept as well: who asks later must not get an answer that others
    have missed."""
    @kept
    def outcome(*arguments):
        try:
            return question(*arguments), None
        except Exception as failure:
            return None, failure

    @functools.wraps(question)
    def ask(*arguments):
        answer, failure = outcome(*arguments)
        if failure:
            raise failure.with_traceback(None)
        return answer
    return ask


def changing(command):
    """Whatever the command does to the host is asked for anew, also when it fails halfway; and it
    decides by what the host tells now."""
    @functools.wraps(command)
    def run(*arguments, **options):
        forget()
        try:
            return command(*arguments, **options)
        finally:
            forget()
    return run


def forget():
    for question in _questions:
        question.cache_clear()
