/**
 * The catalogs speak of a Mac and its Finder. A text that names this computer, any computer or the file
 * browser is turned into the platform's own words here, just before it is shown.
 */
import type { AppLanguage } from './languages.ts';

/** Whether a text speaks of the computer it is shown on, or of any other. */
export type Computer = 'this' | 'other';

export interface DeviceWording {
  onThis: (text: string) => string;
  onAny: (text: string) => string;
  /** Puts the computer's name where the text says "your computer"; without a name, the same as `onAny`. */
  onComputer: (text: string, name?: string) => string;
}

interface Platform {
  windows: boolean;
  /** Asked at each text, since the language may change while the application runs. */
  language: () => AppLanguage;
}

export function createDeviceWording({ windows, language }: Platform): DeviceWording {
  const onAny = (text: string) => forDevice(text, windows, 'other', language());
  return {
    onThis: (text) => forDevice(text, windows, 'this', language()),
    onAny,
    onComputer: (text, name) => (name ? text.replace(/\b[Yy]our computer\b/g, () => name) : onAny(text)),
  };
}

const COMPUTER: Record<AppLanguage, string> = {
  'en-US': 'computer',
  'ja-JP': 'コンピューター',
  'zh-TW': '電腦',
};
const FILE_BROWSER: Record<AppLanguage, string> = {
  'en-US': 'File Explorer',
  'ja-JP': 'エクスプローラー',
  'zh-TW': '檔案總管',
};

/** The order matters: the product's name and the menu command have wordings of their own. */
export function forDevice(
  text: string,
  windows: boolean,
  which: Computer = 'this',
  language: AppLanguage = 'en-US',
): string {
  if (!windows) return text;
  const noun = which === 'this' ? 'PC' : COMPUTER[language];
  return text
    .replaceAll('Noriva for Mac', 'Noriva for Windows')
    .replaceAll('Show in Finder', 'Show in File Explorer')
    .replaceAll('Finder', FILE_BROWSER[language])
    .replace(/\bMacs?\b/g, (word, position: number) => {
      const plural = word === 'Macs' && language === 'en-US' ? 's' : '';
      return (position === 0 ? capitalised(noun) : noun) + plural;
    });
}

function capitalised(word: string): string {
  return word.charAt(0).toUpperCase() + word.slice(1);
}
