import { useEffect, useState } from 'react';
import { THANKSGIVING_SPLASH } from '../../../main/account/feature-flags.ts';
import { bridge } from '../../kit/bridge.ts';
import { useExperimentsAnswer } from '../../kit/status/experiments.ts';

/** As it was last known: at the start of the window nothing else is. */
const FLAG_KEY = 'noriva.thanksgiving.on';

/** Whether the season is on: where it is kept, and as long as the back end says so. */
export function useThanksgiving(): boolean {
  const [stored] = useState(readFlag);
  const known = useExperimentsAnswer()?.flags[THANKSGIVING_SPLASH];
  useEffect(() => {
    if (known !== undefined) storeFlag(known === true);
  }, [known]);
  return bridge.thanksgivingRegion && (known ?? stored) === true;
}

function readFlag(): boolean {
  try {
    return localStorage.getItem(FLAG_KEY) === 'on';
  } catch {
    return false;
  }
}

function storeFlag(on: boolean) {
  try {
    localStorage.setItem(FLAG_KEY, on ? 'on' : 'off');
  } catch {
    // The next start then waits for the back end's word.
  }
}
