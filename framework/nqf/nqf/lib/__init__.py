"""What the storage modules share."""
