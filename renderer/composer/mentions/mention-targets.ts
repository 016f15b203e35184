/** Whom an "@" word means: those that match while it is typed, and the one that it names when it is whole. */
import { providerNameOf } from '../../kit/threads/agent-names.ts';
import { computerRowId, sessionTitle } from '../../kit/threads/session-keys.ts';
import { mentionWords, withoutMention } from '../draft/mention-words.ts';
import type {
  ComputerGroup,
  MentionChoice,
  MentionSetup,
  MentionTarget,
  MentionThread,
} from '../recipients/mention-setup.ts';
import { MAX_RECIPIENTS, newThreadKey, type Recipient, recipientKey } from '../recipients/recipient.ts';

export interface MentionTargets {
  fresh: MentionChoice[];
  ongoing: MentionThread[];
  computers: ComputerGroup[];
}

type Offered = Pick<MentionSetup, 'choices' | 'threads'>;
type Titled = Pick<MentionThread, 'provider' | 'title'>;

/** A title matches anywhere, an agent's name from its start. Those already picked are left out. */
export function mentionTargets(
  query: string,
  choices: readonly MentionChoice[],
  threads: readonly MentionThread[],
  picked: readonly Recipient[] = [],
  computers: readonly ComputerGroup[] = [],
): MentionTargets {
  const sought = query.toLowerCase();
  const taken = new Set(picked.map(recipientKey));
  const takenThreads = new Set(picked.flatMap((each) => (each.kind === 'thread' ? each.sessionId : [])));
  const matches = matcher(sought);
  return {
    fresh: choices.filter(
      ({ name, provider }) => name.toLowerCase().startsWith(sought) && !taken.has(newThreadKey(provider)),
    ),
    ongoing: threads.filter((thread) => matches(thread) && !takenThreads.has(thread.sessionId)),
    computers: computers.flatMap((group) => {
      const sessions = group.sessions.filter(
        (session) =>
          matches({ provider: session.provider, title: sessionTitle(session) }) &&
          !taken.has(computerRowId(session)),
      );
      return sessions.length > 0 || (!group.online && sought === '') ? [{ ...group, sessions }] : [];
    }),
  };
}

/**
 * Tells whether a thread fits the words. It runs over thousands of them at every key, and they have only a few agents
 * among them.
 */
function matcher(sought: string): (thread: Titled) => boolean {
  const agents = new Map<string, boolean>();
  return ({ provider, title }) => {
    if (!agents.has(provider))
      agents.set(provider, providerNameOf(provider).toLowerCase().startsWith(sought));
    return agents.get(provider) || title.toLowerCase().includes(sought);
  };
}

/** What Enter picks unless the user moves. `own` is the agent of the thread that the composer writes in. */
export function defaultTarget(
  query: string,
  fresh: readonly MentionChoice[],
  ongoing: readonly MentionThread[],
  own?: MentionThread['provider'],
): MentionTarget | undefined {
  const sought = query.toLowerCase();
  const available = fresh.filter(({ unavailable }) => !unavailable);
  const current = ongoing.find((thread) => thread.current);

  if (own && sought === providerNameOf(own).toLowerCase()) {
    return threadTarget(current) ?? newTarget(available.find(({ provider }) => provider === own));
  }
  if (current && providerNameOf(current.provider).toLowerCase().startsWith(sought))
    return threadTarget(current);
  if (sought === '' || fresh.length !== 1) return newTarget(available[0]);

  const [only, another] = ongoing.filter(
    ({ related, provider }) => related && provider === fresh[0]?.provider,
  );
  // Between two threads of the same agent, only the user can choose.
  return another ? undefined : (threadTarget(only) ?? newTarget(available[0]));
}

const newTarget = (choice?: MentionChoice): MentionTarget | undefined => choice && { kind: 'new', choice };
const threadTarget = (thread?: MentionThread): MentionTarget | undefined =>
  thread && { kind: 'thread', thread };

export function ownProvider({ threads }: Offered): MentionThread['provider'] | undefined {
  return threads.find(({ current }) => current)?.provider;
}

/** Whom typing addresses: only an agent's whole name does, never a title. */
export function namedTarget(
  query: string,
  setup: Offered,
  picked: readonly Recipient[],
): MentionTarget | undefined {
  const own = ownProvider(setup);
  const names = [...setup.choices.map(({ name }) => name), own && providerNameOf(own)];
  if (!names.some((name) => name?.toLowerCase() === query.toLowerCase())) return undefined;
  const { fresh, ongoing } = mentionTargets(query, setup.choices, setup.threads, picked);
  return defaultTarget(query, fresh, ongoing, own);
}

interface ResolveOptions {
  max?: number;
  /** What stands in the word's place; without it the word goes. */
  replace?: (target: MentionTarget) => string;
}

/** Turns the names typed into a draft into targets. A pasted name is somebody else's word, and addresses nobody. */
export function resolveMentions(
  draft: string,
  setup: Offered,
  picked: readonly Recipient[],
  pastedNames: ReadonlySet<string>,
  { max = MAX_RECIPIENTS, replace }: ResolveOptions = {},
): { words: string; added: MentionTarget[] } {
  const taken = [...picked];
  const resolved: { start: number; end: number; target: MentionTarget }[] = [];
  for (const { start, end, name } of mentionWords(draft)) {
    if (taken.length >= max) break;
    const target = !pastedNames.has(name.toLowerCase()) && namedTarget(name, setup, taken);
    if (!target) continue;
    taken.push(recipientOf(target));
    resolved.push({ start, end, target });
  }
  const words = resolved.reduceRight(
    (text, { start, end, target }) =>
      replace ? text.slice(0, start) + replace(target) + text.slice(end) : withoutMention(text, start, end),
    draft,
  );
  return { words, added: resolved.map(({ target }) => target) };
}

export function mentionNamesIn(text: string): string[] {
  return mentionWords(text).map(({ name }) => name.toLowerCase());
}

export function recipientOf(target: MentionTarget): Recipient {
  if (target.kind === 'new')
    return { kind: 'new', provider: target.choice.provider, name: target.choice.name };
  if (target.kind === 'thread') {
    const { sessionId, provider, title } = target.thread;
    return { kind: 'thread', sessionId, provider, title };
  }
  const { session } = target;
  return { kind: 'computer', session, provider: session.provider, title: sessionTitle(session) };
}
