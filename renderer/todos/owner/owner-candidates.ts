/** Whom a to-do can be given to: those who spoke in the session that it came from. */
import type { Person } from '../../../main/library/people/person.ts';
import type { SessionSpeakers } from '../../../main/library/people/speakers.ts';
import type { TodoDetail } from '../../../main/library/todos/todo.ts';
import type { OwnerChoice } from '../../../main/library/todos/todo-owner.ts';
import type { ContextLayer } from '../../kit/status/context-layer.ts';
import { t } from '../../kit/translator.ts';

export interface Candidate {
  key: string;
  label: string;
  hint?: string;
  on: boolean;
  choice: OwnerChoice;
}

export interface KnownSpeakers {
  people: readonly Person[];
  speakers?: Pick<SessionSpeakers, 'identities' | 'suggestions'>;
}

/** Nobody else does it, as far as anyone knows or said. */
export function isMine({ item: { ownerInfo } }: TodoDetail): boolean {
  const { override } = ownerInfo ?? {};
  const isTheirs = otherDoer(ownerInfo) !== undefined;
  if (!override) return !isTheirs;
  return override.kind === 'me' || (override.kind === 'person' && !isTheirs);
}

export function candidates(
  detail: TodoDetail,
  { people, speakers }: KnownSpeakers,
  { phase2, phase3 }: Pick<ContextLayer, 'phase2' | 'phase3'>,
): Candidate[] {
  const { identities = [], suggestions = [] } = speakers ?? {};
  const { ownerInfo } = detail.item;
  const { override, evidence, guess } = ownerInfo ?? {};
  const leftOut = new Set(people.filter(({ isSelf, blocked }) => isSelf || blocked).map(({ id }) => id));
  const chosenSpeaker = override ? override.speakerNo : phase2 && guess ? evidence?.doerSpeakerNo : undefined;

  const named = new Map(identities.map((identity) => [identity.personId, identity.displayName]));
  const persons = [...named]
    .filter(([personId]) => !leftOut.has(personId))
    .map(([personId, displayName]) => ({
      key: personId,
      label: displayName,
      on: otherDoer(ownerInfo)?.personId === personId,
      choice: { kind: 'person', personId, displayName } as const,
    }));

  const heard = new Set([
    ...(detail.source?.speakers ?? []),
    ...(override?.speakerNo ? [override.speakerNo] : []),
  ]);
  for (const { speakerNo } of identities) heard.delete(speakerNo);
  const unnamed = [...heard]
    .sort((one, other) => one - other)
    .map((speakerNo) => {
      const { name, source } = suggestions.find((each) => each.speakerNo === speakerNo) ?? {};
      const showsGuess = phase2 && (phase3 || source !== 'voice');
      return {
        key: `speaker ${speakerNo}`,
        label: t('speakers.speaker', { number: speakerNo }),
        hint: showsGuess && name ? t('todos.owner.maybe-hint', { name }) : undefined,
        on: speakerNo === chosenSpeaker,
        choice: { kind: 'speaker', speakerNo } as const,
      };
    });
  return [...persons, ...unnamed];
}

function otherDoer(info: TodoDetail['item']['ownerInfo']) {
  return info?.doer?.isSelf === false ? info.doer : undefined;
}
