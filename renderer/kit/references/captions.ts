/*
 * Gives each kind of reference a translated word and an icon. The words are looked up once, when
 * the module loads, and `satisfies` makes a kind without an entry a type error.
 */
import type { ItemReference, ReferenceKind } from '../../../main/conversation/message/item-reference.ts';
import type { PictureName } from '../icons/icons.ts';
import { t } from '../translator.ts';

interface Caption {
  caption: string;
  icon: PictureName;
}

/** What stands for an item whose name isn't known. */
export const CAPTIONS = {
  todo: { caption: t('source.todo'), icon: 'todos' },
  session: { caption: t('source.session'), icon: 'sessions' },
  file: { caption: t('source.file'), icon: 'files' },
} as const satisfies Record<ReferenceKind, Caption>;

export function referenceCaption({ kind }: Pick<ItemReference, 'kind'>): string {
  return CAPTIONS[kind].caption;
}
