/** Where a thread, a detail or an inspector was opened from, in words, and the way back there. */
import { shortcutLabel } from '../formats/shortcut-label.ts';
import type { PictureName } from '../icons/icons.ts';
import { t } from '../translator.ts';
import type { AskItem } from './ask-pane.ts';

export interface Back {
  place: string;
  /** The back button's name. */
  label: string;
  hint: string;
  onBack: () => void;
  /** The place is a meeting that is being noted just now. */
  live?: boolean;
}

/** What a conversation is about. */
export interface About {
  item: Pick<AskItem, 'kind' | 'title'>;
  /** When an automation runs, in words. */
  schedule?: string;
  onShow: () => void;
  live?: boolean;
}

/** The thread that a subthread belongs to. */
export interface Parent {
  label: string;
  onBack: () => void;
}

export const ITEM_ICON: Record<AskItem['kind'], PictureName> = {
  session: 'sessions',
  file: 'files',
  todo: 'todos',
  automation: 'clock',
};

export function backTo(place: string, onBack: () => void): Back {
  return {
    place,
    label: t('agent.back-to', { place }),
    hint: t('agent.back-to-key', { place, key: shortcutLabel('⌘[') }),
    onBack,
  };
}

export function aboutSaid({ item, schedule }: About): string {
  if (item.kind === 'todo') return t('ask.from-todo');
  if (item.kind !== 'automation') return t('ask.about', { title: item.title });
  return schedule ? t('ask.from-automation', { schedule }) : t('ask.automation');
}

export function aboutBack(about: About): Back {
  const { item, onShow, live } = about;
  const said = aboutSaid(about);
  const places = { todo: t('settings.pane.todos'), automation: said, session: item.title, file: item.title };
  return {
    place: places[item.kind],
    label: said,
    hint: t('ask.show', { title: item.title }),
    onBack: onShow,
    live,
  };
}
