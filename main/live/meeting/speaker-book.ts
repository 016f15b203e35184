/** The speech service's ids of voices hold for one connection. Each has a book that gives them the meeting's labels. */

const MOST_MERGES = 64;

export interface SpeakerBook {
  /** The label of a turn's voice, a new one if need be. A turn without a voice goes on from the one before. */
  speakerFor: (id: string | undefined) => string;
  /** The label that a voice has already. */
  known: (id: string | undefined) => string | undefined;
  /** Two ids are one voice. Where both had a label, answers which one gives way to which. */
  merge: (from: string, to: string) => { from: string; to: string } | undefined;
}

export function createSpeakerBook(nextLabel: () => string): SpeakerBook {
  const names = new Map<string, string>();
  const merged = new Map<string, string>();
  let last = '';

  function resolve(id: string): string {
    let resolved = id;
    for (let step = 0; step < MOST_MERGES && merged.has(resolved); step++) {
      resolved = merged.get(resolved) ?? resolved;
    }
    return resolved;
  }

  return {
    speakerFor(id) {
      if (id) last = resolve(id);
      const label = names.get(last) ?? nextLabel();
      names.set(last, label);
      return label;
    },
    known: (id) => (id ? names.get(resolve(id)) : undefined),
    merge(fromId, toId) {
      const [source, target] = [resolve(fromId), resolve(toId)];
      if (source === target) return undefined;
      merged.set(source, target);
      if (last === source) last = target;
      const from = names.get(source);
      const to = names.get(target);
      if (!from) return undefined;
      names.delete(source);
      if (to) return { from, to };
      names.set(target, from);
      return undefined;
    },
  };
}
