"""Which build of the framework this is."""

version = b"2.1"
commit_hash = b"1473247217"
commit_date = b"2016-09-07"
commit_string = commit_hash + b" of " + commit_date
