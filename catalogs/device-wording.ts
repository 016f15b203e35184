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
    onComputer: (text, name) => (name ? named(text, name, language()) : onAny(text)),
  };
}

const YOUR_COMPUTER: Record<AppLanguage, RegExp> = {
  'en-US': /\b[Yy]our computer\b/g,
  'ja-JP': /お使いのコンピューター?/g,
  'zh-TW': /你的電腦/g,
};

function named(text: string, name: string, language: AppLanguage): string {
  return text.replace(YOUR_COMPUTER[language], (words, at: number) => {
    const after = text.slice(at + words.length);
    return `${blankBetween(text.slice(0, at), name)}${name}${blankBetween(name, after)}`;
  });
}

const EAST_ASIAN = '[\\p{sc=Han}\\p{sc=Hiragana}\\p{sc=Katakana}]';
const PARTED = new RegExp(`^(?:[\\p{sc=Latin}\\d]${EAST_ASIAN}|${EAST_ASIAN}[\\p{sc=Latin}\\d])$`, 'u');

/** Kana and ideographs keep a distance to letters and digits. */
function blankBetween(one: string, other: string): string {
  return PARTED.test(one.slice(-1) + other.slice(0, 1)) ? ' ' : '';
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
