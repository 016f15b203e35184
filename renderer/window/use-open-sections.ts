import { useEffect } from 'react';
import type { EnvironmentName } from '../../main/account/build-settings.ts';
import { useApi } from '../kit/api.tsx';
import { DICTATION, ringInputEnabled, useExperimentsAnswer } from '../kit/status/experiments.ts';
import { MAIN_CHAT, type Section } from './navigation/shell-view.ts';
import type { WindowActions } from './window-actions.ts';

/**
 * A tab may have been left in a section that this account doesn't have any more. The ring has none at all: whoever is
 * led there gets its setup instead.
 */
export function useOpenSections(section: Section, environment: EnvironmentName, { inPlace }: WindowActions) {
  const { dictation } = useApi();
  const flags = useExperimentsAnswer()?.flags;
  const isKnown = flags !== undefined;
  const hasDictation = flags?.[DICTATION] === true;
  const hasRing = hasDictation && flags !== undefined && ringInputEnabled(environment, flags);

  useEffect(() => {
    const isClosed = section === 'ring' || (section === 'dictation' && !hasDictation);
    if (!isKnown || !isClosed) return;
    inPlace((page) => ({ ...page, view: MAIN_CHAT }));
    if (section === 'ring' && hasRing) dictation.openRingSetup().catch(() => {});
  }, [section, isKnown, hasDictation, hasRing, inPlace, dictation]);
}
