/**
 * The text that an agent or the product AI gets when the user starts a proposal. Its words are fixed by the
 * version that the proposal names: they are part of what was approved, so they are never translated, and a
 * change of them is a new version.
 */
import { formatElapsed } from '../../base/values/elapsed.ts';
import { entryOf } from '../../base/values/stored-values.ts';
import type { BriefFact, TodoProposal } from './proposals.ts';

/** What the brief is composed from. */
export type BriefSource = Pick<TodoProposal, 'mode' | 'by' | 'brief' | 'source'> & { v: number };

const HEADINGS = {
  background: 'Background:',
  done_when: 'Done when:',
  needs_ok: 'Needs the user’s OK first:',
  limits: 'Limits:',
  sources: 'Sources:',
  rules: 'Rules:',
} as const;

const V1 = {
  headings: HEADINGS,
  plansFirst:
    'Plans first: read what you need and change nothing. End with a plan the user can approve: what you will change, and how you will check it.',
  rules: [
    'Without the user’s OK for this task, don’t send, publish, share, buy or delete anything; prepare it for the user instead.',
    'Check first. If what you find doesn’t match this, or you would have to guess, stop and message Noriva (or ask in this chat) before changing anything.',
  ],
  norivaRule: 'Show the user the exact message before anything is sent.',
  openSources: 'Open these with the noriva tools.',
  onlyTheseSources: 'Use only these sources.',
};

type Format = typeof V1;
const FORMATS: { readonly [version: string]: Format } = { 1: V1 };
export const BRIEF_VERSIONS = Object.keys(FORMATS).map(Number);

export interface BriefBlock {
  kind: 'task' | keyof typeof HEADINGS;
  heading?: string;
  lines: string[];
}

export type ComposedBrief =
  { ok: true; text: string; blocks: BriefBlock[] } | { ok: false; code: 'unsupported_version' };

export function composeBrief(proposal: BriefSource): ComposedBrief {
  const format = formatOf(proposal.v);
  if (!format) return { ok: false, code: 'unsupported_version' };
  const { brief, mode } = proposal;
  const task: BriefBlock = {
    kind: 'task',
    lines: [brief.task, ...(mode === 'plan' ? [format.plansFirst] : [])],
  };
  const lines: Record<keyof typeof HEADINGS, string[]> = {
    background: brief.facts.map((fact) => bullet(fact.text + attribution(fact))),
    done_when: brief.done_when.map(({ text }) => bullet(text)),
    needs_ok: brief.needs_ok.map(({ text }) => bullet(text)),
    limits: brief.limits.map(({ text }) => bullet(text)),
    sources: sourceLines(proposal, format),
    rules: standingRules(proposal.v, proposal.by).map(bullet),
  };
  const blocks = [task];
  for (const kind of BLOCKS) {
    if (lines[kind].length > 0) blocks.push({ kind, heading: format.headings[kind], lines: lines[kind] });
  }
  return { ok: true, text: blocks.map(blockText).join('\n\n'), blocks };
}

const BLOCKS = ['background', 'done_when', 'needs_ok', 'limits', 'sources', 'rules'] as const;

function formatOf(version: number): Format | undefined {
  return entryOf(FORMATS, String(version));
}

function bullet(text: string): string {
  return `- ${text}`;
}

function blockText({ heading, lines }: BriefBlock): string {
  return [...(heading ? [heading] : []), ...lines].join('\n');
}

/** What holds for every task, with one more rule for the product AI, which can send messages itself. */
export function standingRules(version: number, by: string): string[] {
  const format = formatOf(version);
  if (!format) return [];
  return by === 'noriva' ? [...format.rules, format.norivaRule] : format.rules;
}

function sourceLines(proposal: BriefSource, format: Format): string[] {
  const { files = [], sources_only } = proposal.source;
  return [
    ...meetingLines(proposal).map(bullet),
    ...files.map((id) => bullet(`noriva://file/${id}`)),
    format.openSources,
    ...(sources_only ? [format.onlyTheseSources] : []),
  ];
}

/** Each meeting with the moments to look at. The facts' times belong to a meeting only when there is one. */
export function meetingLines({
  source: { sessions },
  brief: { facts },
}: Pick<BriefSource, 'source' | 'brief'>): string[] {
  const factTimes = sessions.length === 1 ? facts.map(({ at_ms }) => at_ms) : [];
  return sessions.map(({ session_id, anchor_at_ms }) => {
    const moments = [anchor_at_ms, ...factTimes].filter(isMoment).sort((one, other) => one - other);
    const labels = [...new Set(moments.map(formatMoment))];
    const at = labels.length > 0 ? ` (moments at ${labels.join(', ')})` : '';
    return `noriva://session/${session_id}${at}`;
  });
}

function isMoment(value: unknown): value is number {
  return typeof value === 'number' && Number.isInteger(value) && value >= 0;
}

/** How the brief writes a time in a meeting. */
export const formatMoment = formatElapsed;

/** Who said a fact, and when, as its bullet ends. */
export function attribution({ speaker, at_ms }: Pick<BriefFact, 'speaker' | 'at_ms'>): string {
  const parts = [...(speaker ? [speaker] : []), ...(isMoment(at_ms) ? [formatMoment(at_ms)] : [])];
  return parts.length > 0 ? ` (${parts.join(', ')})` : '';
}
