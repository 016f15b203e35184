/*
 * Answers whether the application should look dark, by its own choice or else the system's.
 * Listeners hear `updated` when either changes and then read the getters anew, as the event
 * carries no value.
 */
import { EventEmitter } from 'node:events';
import { system, systemChanges } from './system.ts';

type Members = 'themeSource' | 'shouldUseDarkColors' | 'shouldUseDarkColorsForSystemIntegratedUI';

/** Light or dark: the system's choice, unless the application has one of its own. */
class NativeTheme extends EventEmitter implements Pick<Electron.NativeTheme, Members> {
  #source: Electron.NativeTheme['themeSource'] = 'system';

  get themeSource() {
    return this.#source;
  }

  set themeSource(source) {
    // Setting the same choice again tells nobody.
    if (source === this.#source) return;
    this.#source = source;
    this.emit('updated');
  }

  get shouldUseDarkColors(): boolean {
    return this.#source === 'system' ? system.dark : this.#source === 'dark';
  }

  get shouldUseDarkColorsForSystemIntegratedUI(): boolean {
    return system.dark;
  }
}

export const nativeTheme = new NativeTheme().setMaxListeners(0);

// Sent even if the application has its own choice, because the colours for the system's interface
// still follow the system.
systemChanges.on('dark', () => nativeTheme.emit('updated'));
