/** The little of Markdown that a short answer needs, with the meeting's times set apart. Nothing in it is markup. */
export interface AnswerBlock {
  kind: 'paragraph' | 'bullet';
  text: string;
}

export interface AnswerRun {
  kind: 'plain' | 'code' | 'bold' | 'italic' | 'time';
  text: string;
}

const MARKED = /(`[^`]+`|\*\*.+?\*\*|__.+?__|\*[^*\s][^*]*\*|_[^_\s][^_]*_)/;
const CLOCK = String.raw`\d{1,2}:\d\d(?::\d\d)?`;
const TIME = new RegExp(String.raw`(\[${CLOCK}\]|\b${CLOCK}\b)`);

export function askBlocks(answer: string): AnswerBlock[] {
  const blocks: AnswerBlock[] = [];
  let paragraph: AnswerBlock | undefined;
  for (const line of answer.split('\n').map((each) => each.trim())) {
    const isBullet = /^[-*] /.test(line);
    if (isBullet) blocks.push({ kind: 'bullet', text: line.slice(2) });
    if (isBullet || line === '') paragraph = undefined;
    else if (paragraph) paragraph.text += `\n${line}`;
    else {
      paragraph = { kind: 'paragraph', text: line };
      blocks.push(paragraph);
    }
  }
  return blocks;
}

/** Splitting at a pattern with one group leaves what it found at the odd places. */
export function askRuns(block: string): AnswerRun[] {
  return block
    .split(MARKED)
    .map((text, place): AnswerRun => (place % 2 === 1 ? unmarked(text) : { kind: 'plain', text }))
    .flatMap((run) => (run.kind === 'code' ? run : withTimes(run)))
    .filter(({ text }) => text !== '');
}

function unmarked(text: string): AnswerRun {
  if (/^(\*\*|__)/.test(text)) return { kind: 'bold', text: text.slice(2, -2) };
  return { kind: text.startsWith('`') ? 'code' : 'italic', text: text.slice(1, -1) };
}

function withTimes({ kind, text }: AnswerRun): AnswerRun[] {
  return text
    .split(TIME)
    .map((piece, place) =>
      place % 2 === 1 ? { kind: 'time', text: piece.replace(/[[\]]/g, '') } : { kind, text: piece },
    );
}
