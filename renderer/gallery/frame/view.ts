/** What is looked at and how, as the address says it: a view can be kept, sent to someone or photographed. */
import { type AppLanguage, isAppLanguage } from '../../../catalogs/languages.ts';

export const THEMES = ['light', 'dark'] as const;
export type Theme = (typeof THEMES)[number];

/** The window's smallest and its usual size, a narrow pane, and all the room that there is. */
export const SIZES = ['full', '1180x760', '820x520', '360x640'] as const;
export type Size = (typeof SIZES)[number];

export interface View {
  group: string;
  theme: Theme;
  language: AppLanguage;
  size: Size;
  /** Only the specimens, as the page of a window: the frame shows itself around them. */
  bare: boolean;
}

export const view = readView(new URLSearchParams(location.search));

export function readView(address: URLSearchParams): View {
  const language = address.get('language') ?? '';
  return {
    group: address.get('group') ?? '',
    theme: THEMES.find((theme) => theme === address.get('theme')) ?? 'light',
    language: isAppLanguage(language) ? language : 'en-US',
    size: SIZES.find((size) => size === address.get('size')) ?? 'full',
    bare: address.has('bare'),
  };
}

export function addressOf({ bare, ...choices }: View): string {
  return `?${new URLSearchParams(choices)}${bare ? '&bare' : ''}`;
}
