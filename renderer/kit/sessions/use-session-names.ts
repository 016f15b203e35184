import { useMemo, useState } from 'react';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { SpeakerSuggestion } from '../../../main/library/people/speakers.ts';
import { useApi } from '../api.tsx';
import { useCached } from '../data/use-cached.ts';
import { type ContextLayer, useContextLayer } from '../status/context-layer.ts';
import { t } from '../translator.ts';
import { NONE, namesOf, type SessionNames, selfName, UNREAD } from './session-names.ts';

/** The names for a copy or a file: read once, as they are now. */
export async function loadSessionNames(
  { people }: BridgeObject,
  sessionId: string,
  layer: ContextLayer,
): Promise<SessionNames> {
  if (!layer.phase1) return NONE;
  const [speakers, persons] = await Promise.all([people.sessionSpeakers(sessionId), people.list()]);
  return namesOf(layer, persons, speakers);
}

export function useSessionNames(sessionId: string): SessionNames {
  const { people } = useApi();
  const layer = useContextLayer();
  const { phase1 } = layer;

  const speakers = useCached(
    async () => (phase1 ? people.sessionSpeakers(sessionId) : undefined),
    `speakers:${sessionId}:${phase1}`,
    {
      keep: true,
      live: ['people'],
      matches: (change) => change.sessionId === undefined || change.sessionId === sessionId,
    },
  ).data;
  const persons = useCached(async () => (phase1 ? people.list() : []), `people:${phase1}`, {
    keep: true,
    live: ['people'],
  }).data;

  const suggested = useLastSuggestions(sessionId, speakers?.suggestions);
  return useMemo(() => {
    if (phase1) return speakers && persons ? namesOf(layer, persons, speakers) : UNREAD;
    return suggested.length > 0 ? { ...NONE, rejectable: suggested } : NONE;
  }, [phase1, layer, speakers, persons, suggested]);
}

const NO_SUGGESTIONS: readonly SpeakerSuggestion[] = [];

/** Stay known after naming was switched off, so that they can be cleared away. */
function useLastSuggestions(sessionId: string, suggestions: readonly SpeakerSuggestion[] | undefined) {
  const [last, setLast] = useState({ sessionId, suggestions: NO_SUGGESTIONS });
  const isOfAnother = last.sessionId !== sessionId;
  if (isOfAnother || (suggestions && suggestions !== last.suggestions))
    setLast({ sessionId, suggestions: suggestions ?? NO_SUGGESTIONS });
  return isOfAnother ? NO_SUGGESTIONS : last.suggestions;
}

/** The user's name for something that leaves the application. */
export async function ownerName({ auth }: BridgeObject, names: SessionNames): Promise<string> {
  const own = selfName(names);
  if (own) return own;
  const state = await auth.getState().catch(() => undefined);
  const account = state?.status === 'signed_in' ? state.account?.name?.trim() : undefined;
  return account || t('speakers.you');
}
