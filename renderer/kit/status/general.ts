import { useEffect } from 'react';
import type { GeneralState } from '../../../main/shell/settings/general-state.ts';
import { useApi } from '../api.tsx';
import type { CachedRead } from '../data/cached-read.ts';
import { useCached } from '../data/use-cached.ts';

/** What holds for this computer, whoever is signed in. */
export function useGeneral(): CachedRead<GeneralState> {
  const { general } = useApi();
  const read = useCached(() => general.get(), 'general');
  const { set } = read;
  useEffect(() => general.onChange(set), [general, set]);
  return read;
}
