import { useEffect } from 'react';
import type { EnvironmentName } from '../../../main/account/build-settings.ts';
import { DICTATION } from '../../../main/account/feature-flags.ts';
import { ringInputEnabled } from '../../../main/dictation/ring/ring-flag.ts';
import { heardOf, useExperimentsAnswer } from '../../kit/status/experiments.ts';
import { MAIN_CHAT, type Section } from '../navigation/shell-view.ts';
import type { WindowActions } from './window-actions.ts';

export function useHasRing(environment: EnvironmentName): boolean {
  const flags = useExperimentsAnswer()?.flags;
  return flags?.[DICTATION] === true && ringInputEnabled(environment, flags);
}

/**
 * Whether the account has the section. A tab may have been left in one that is gone, and shows the main chat instead.
 * The ring never has one: whoever is led there gets its setup.
 */
export function useOpenSection(section: Section, { inPlace, openRingSetup }: WindowActions): boolean {
  const dictates = heardOf(useExperimentsAnswer(), DICTATION);
  const isKnown = dictates !== undefined;
  const isOpen = section !== 'ring' && (section !== 'dictation' || dictates === true);

  useEffect(() => {
    if (!isKnown || isOpen) return;
    inPlace((page) => ({ ...page, view: MAIN_CHAT }));
    if (section === 'ring') openRingSetup();
  }, [section, isKnown, isOpen, inPlace, openRingSetup]);

  return isOpen;
}
