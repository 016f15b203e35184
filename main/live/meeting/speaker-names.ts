/** Which speaker is "You": on each connection, the one who most clearly talks while the microphone hears speech. */
import { type MicSpan, overlap } from './mic-activity.ts';

const YOU_SHARE = 0.5;

export interface SpokenTurn extends MicSpan {
  connection: number;
  speaker: string;
}

/** From each label to the name it is shown with. */
export function speakerNames(
  turns: readonly SpokenTurn[],
  spans: readonly MicSpan[],
  othersHeard: boolean,
): Map<string, string> {
  const byConnection = new Map<number, SpokenTurn[]>();
  for (const turn of turns) {
    const group = byConnection.get(turn.connection);
    if (group) group.push(turn);
    else byConnection.set(turn.connection, [turn]);
  }
  const names = new Map<string, string>();
  for (const group of byConnection.values()) {
    const labels = [...new Set(group.map(({ speaker }) => speaker))];
    // In a room everybody speaks into the one microphone.
    const you = othersHeard ? youLabel(group, spans) : onlyOne(labels);
    for (const label of labels) names.set(label, label === you ? 'You' : label);
  }
  return names;
}

function youLabel(turns: readonly SpokenTurn[], spans: readonly MicSpan[]): string | undefined {
  const totals = new Map<string, { spoken: number; mic: number }>();
  for (const turn of turns) {
    if (turn.endMs <= turn.startMs) continue;
    const total = totals.get(turn.speaker) ?? { spoken: 0, mic: 0 };
    total.spoken += turn.endMs - turn.startMs;
    total.mic += overlap(turn, spans);
    totals.set(turn.speaker, total);
  }
  const shares = [...totals].map(([label, { spoken, mic }]) => ({ label, share: mic / spoken }));
  const highest = Math.max(YOU_SHARE, ...shares.map(({ share }) => share));
  return onlyOne(shares.filter(({ share }) => share === highest))?.label;
}

function onlyOne<Entry>(list: readonly Entry[]): Entry | undefined {
  return list.length === 1 ? list[0] : undefined;
}
