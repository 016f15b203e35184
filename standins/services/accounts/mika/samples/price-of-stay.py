"""What a stay costs: the price of the berth, less what long stays get back."""

from datetime import date, timedelta

WEEK = 7
DISCOUNT = 0.1


def price_of_stay(berth, first: date, nights: int) -> float:
    """A whole week is a tenth cheaper. Harbours round to a cent, not to a euro."""
    if nights < 1:
        raise ValueError("A stay has at least one night")
    weeks, rest = divmod(nights, WEEK)
    nightly = sum(berth.price(first + timedelta(days=night)) for night in range(rest))
    return round(nightly + weeks * berth.weekly * (1 - DISCOUNT), 2)


if __name__ == "__main__":
    from harbours import setouchi

    for berth in setouchi.free(on=date.today()):
        print(f"{berth.name:<6}{price_of_stay(berth, date.today(), 9):>10.2f}")
