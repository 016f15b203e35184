/*
 * Answers whether to draw dark from two inputs, the application's own source and the system's
 * setting, and emits 'updated' when either is changed.
 */
import { EventEmitter } from 'node:events';
import type { Like } from '../application/like.ts';
import { system, systemChanges } from './system.ts';

/** Light or dark: the system's choice, unless the application has one of its own. */
class NativeTheme extends EventEmitter implements Like<Electron.NativeTheme, NativeTheme> {
  #source: Electron.NativeTheme['themeSource'] = 'system';

  get themeSource() {
    return this.#source;
  }

  set themeSource(source) {
    // Setting the same source again stays silent, so a listener may write it back without starting
    // a loop.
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

systemChanges.on('dark', () => nativeTheme.emit('updated'));
