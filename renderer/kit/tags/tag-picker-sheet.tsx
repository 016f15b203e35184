import { PickSheet } from '../layers/pick-sheet.tsx';
import { t } from '../translator.ts';
import { isSameTag } from './tags.ts';

interface TagPickerSheetProps {
  tags: readonly string[];
  tag?: string;
  onPick: (name: string) => void;
  onClose: () => void;
}

/** Finds one of many tags. */
export function TagPickerSheet({ tags, tag, onPick, onClose }: TagPickerSheetProps) {
  return (
    <PickSheet
      title={t('list.tags')}
      subtitle={t('list.more-tags', { count: tags.length })}
      find={t('list.find-tag')}
      choices={tags.map((name) => ({ id: name, name }))}
      current={tag === undefined ? undefined : tags.find((name) => isSameTag(name, tag))}
      noMatch={(query) => t('list.no-matching-tag', { tag: query })}
      onPick={(name) => {
        onClose();
        onPick(name);
      }}
      onClose={onClose}
    />
  );
}
