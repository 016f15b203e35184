import { useEffect } from 'react';
import type { EnvironmentName } from '../../../main/account/build-settings.ts';
import { ringInputEnabled } from '../../../main/dictation/ring/ring-flag.ts';
import { useApi } from '../../kit/api.tsx';
import { DICTATION, useExperimentsAnswer } from '../../kit/status/experiments.ts';
import { MAIN_CHAT, type Section } from '../navigation/shell-view.ts';
import type { WindowActions } from './window-actions.ts';

/**
 * Whether the account has the section. A tab may have been left in one that is gone, and shows the main chat instead.
 * The ring never has one: whoever is led there gets its setup.
 */
export function useOpenSection(
  section: Section,
  environment: EnvironmentName,
  { inPlace }: WindowActions,
): boolean {
  const { dictation } = useApi();
  const flags = useExperimentsAnswer()?.flags;
  const isKnown = flags !== undefined;
  const hasDictation = flags?.[DICTATION] === true;
  const hasRing = hasDictation && flags !== undefined && ringInputEnabled(environment, flags);
  const isOpen = section !== 'ring' && (section !== 'dictation' || hasDictation);

  useEffect(() => {
    if (!isKnown || isOpen) return;
    inPlace((page) => ({ ...page, view: MAIN_CHAT }));
    if (section === 'ring' && hasRing) dictation.openRingSetup().catch(() => {});
  }, [section, isKnown, isOpen, hasRing, inPlace, dictation]);

  return isOpen;
}
