"""What the host has told is kept until somebody may have changed it."""

import functools

_questions = []


def kept(question):
    """Makes the function ask the host only once for the same arguments, until forget()."""
    question = functools.cache(question)
    _questions.append(question)
    return question


def forget():
    for question in _questions:
        question.cache_clear()
