/**
 * What the services hold, kept in a folder so that an account is still there after a restart. Without a folder
 * everything begins afresh, as tests want it.
 */
import { join } from 'node:path';
import { createRecordFile } from '../../../main/base/record-file.ts';

export interface Kept<State> {
  state: State;
  save: () => void;
}

/** Gives a service its state: plain JSON records, as they were left or else as the seed says. */
export type Keep = <State extends object>(name: string, seed: State) => Kept<State>;

export function keepIn(folder: string | undefined): Keep {
  return (name, seed) => {
    if (!folder) return { state: seed, save: () => {} };
    const file = createRecordFile(join(folder, `${name}.json`), isAnything);
    // A member that the file doesn't know yet, because it is new in the code, begins as the seed says.
    const state = Object.assign(seed, file.all());
    return { state, save: () => file.update(Object.fromEntries(Object.entries(state))) };
  };
}

function isAnything(_value: unknown): _value is unknown {
  return true;
}
