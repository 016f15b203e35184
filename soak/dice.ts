/** Chances that fall the same way again for the same seed. */
export interface Dice {
  /** Whether something happens that does so in this share of the cases. */
  chance: (share: number) => boolean;
  /** A whole number, both ends included. */
  between: (low: number, high: number) => number;
  pick: <Item>(items: readonly Item[], weightOf?: (item: Item) => number) => Item | undefined;
}

export function createDice(seed: number): Dice {
  let state = seed;

  /** Mulberry32: from 0 up to, but without, 1. */
  function roll(): number {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  }

  return {
    chance: (share) => roll() < share,
    between: (low, high) => low + Math.floor(roll() * (high - low + 1)),
    pick(items, weightOf = () => 1) {
      const weights = items.map(weightOf);
      let left = roll() * weights.reduce((sum, weight) => sum + weight, 0);
      return items.find((_, place) => {
        left -= weights[place] ?? 0;
        return left < 0;
      });
    },
  };
}
