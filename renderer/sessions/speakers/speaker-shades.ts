export type SpeakerShade = 1 | 2 | 3;

const SHADES: readonly SpeakerShade[] = [1, 2, 3];

/** Deals the three shades in the order in which speakers are first asked for. A speaker keeps theirs. */
export function speakerShades(): (key: string) => SpeakerShade {
  const dealt = new Map<string, SpeakerShade>();
  return (key) => {
    const shade = dealt.get(key) ?? SHADES[dealt.size % SHADES.length] ?? 1;
    dealt.set(key, shade);
    return shade;
  };
}
