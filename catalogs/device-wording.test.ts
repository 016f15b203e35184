import { describe, expect, test } from 'vitest';
import { type Computer, createDeviceWording, forDevice } from './device-wording.ts';
import type { AppLanguage } from './languages.ts';

describe('on Windows', () => {
  test.each<[string, Computer, AppLanguage, string]>([
    ['on this Mac', 'this', 'en-US', 'on this PC'],
    ['on any Mac', 'other', 'en-US', 'on any computer'],
    ['Macs you use', 'other', 'en-US', 'Computers you use'],
    ['your Macs', 'this', 'en-US', 'your PCs'],
    ['Mac に保存', 'other', 'ja-JP', 'コンピューター に保存'],
    ['您的 Macs', 'other', 'zh-TW', '您的 電腦'],
    ['Noriva for Mac on a Mac', 'this', 'en-US', 'Noriva for Windows on a PC'],
    ['Show in Finder, or open Finder', 'this', 'ja-JP', 'Show in File Explorer, or open エクスプローラー'],
    ['A MacBook with macOS and my_Mac', 'this', 'en-US', 'A MacBook with macOS and my_Mac'],
  ])('%s (%s, %s)', (text, which, language, shown) => {
    expect(forDevice(text, true, which, language)).toBe(shown);
  });
});

test('on macOS every text stays as it is', () => {
  expect(forDevice('Show in Finder on this Mac', false)).toBe('Show in Finder on this Mac');
});

test('a computer named by its owner is put in as it is written', () => {
  const { onComputer } = createDeviceWording({ windows: true, language: () => 'en-US' });
  expect(onComputer('Your computer is asleep. Wake your computer or a Mac.', 'A$&B')).toBe(
    'A$&B is asleep. Wake A$&B or a Mac.',
  );
  expect(onComputer('Wake your computer or a Mac.')).toBe('Wake your computer or a computer.');
});

test.each([
  ['ja-JP', 'お使いのコンピュータはスリープ中です', 'Mac mini', 'Mac mini はスリープ中です'],
  ['ja-JP', 'お使いのコンピュータはスリープ中です', '書斎', '書斎はスリープ中です'],
  ['zh-TW', '請更新你的電腦上的 Noriva', 'Mac mini', '請更新 Mac mini 上的 Noriva'],
  ['zh-TW', '無法連線到你的電腦，請再試一次。', 'Mac mini', '無法連線到 Mac mini，請再試一次。'],
] as const)('in %s, "%s" names %s as its texts set off names', (language, text, name, named) => {
  const { onComputer } = createDeviceWording({ windows: false, language: () => language });
  expect(onComputer(text, name)).toBe(named);
});
