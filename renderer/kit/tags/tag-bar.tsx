import { type MouseEvent, useLayoutEffect, useRef, useState } from 'react';
import type { MenuEntry } from '../../../main/shell/windows/window-records.ts';
import { Chip } from '../controls/chip.tsx';
import { ConfirmSheet } from '../layers/confirm-sheet.tsx';
import { useMenu } from '../menus/use-menu.ts';
import { t } from '../translator.ts';
import { fitTags, type TagRoom } from './fit-tags.ts';
import styles from './tag-bar.module.css';
import { TagPickerSheet } from './tag-picker-sheet.tsx';
import { isSameTag } from './tags.ts';

/** What a menu still shows at a glance. Beyond it there is something to search. */
const MAX_MENU_TAGS = 20;

interface DeleteTag {
  /** What deleting the tag means, in words. */
  message: (name: string) => string;
  onDelete: (name: string) => Promise<unknown>;
}

interface TagBarProps {
  /** The bar's name for assistive technology. */
  label: string;
  /** Stands for the list without any tag. */
  scope: { label: string; menu?: { items: () => MenuEntry[]; onChoose: (id: string) => void } };
  tags: readonly string[];
  /** The one that the list is narrowed to. */
  tag?: string;
  onTag: (tag: string | undefined) => void;
  deleteTag?: DeleteTag;
  disabled?: boolean;
}

/** Narrows a list to one tag. What doesn't fit into the line is behind its last chip. */
export function TagBar({ label, scope, tags, tag, onTag, deleteTag, disabled }: TagBarProps) {
  const picked = tag === undefined ? -1 : tags.findIndex((each) => isSameTag(each, tag));
  const { bar, measure, shown } = useFit(tags, scope.label, picked);
  const hidden = tags.filter((_, place) => !shown.includes(place));
  const [sheet, setSheet] = useState<'more' | { deletes: string }>();
  const openMenu = useMenu();

  function clickScope(event: MouseEvent) {
    if (picked >= 0) onTag(undefined);
    else if (scope.menu) openMenu(event, scope.menu.items(), scope.menu.onChoose);
  }

  function clickMore(event: MouseEvent) {
    if (hidden.length > MAX_MENU_TAGS) return setSheet('more');
    openMenu(
      event,
      hidden.map((name) => ({ id: name, label: name })),
      onTag,
    );
  }

  function offerDelete(event: MouseEvent, name: string) {
    event.preventDefault();
    openMenu(event, [{ id: 'delete', label: t('list.delete-tag') }], () => setSheet({ deletes: name }));
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset can't be laid out in one line that shrinks
    <div ref={bar} role="group" aria-label={label} className={styles.bar} inert={disabled}>
      <Chip all name={scope.label} opens={!!scope.menu} aria-pressed={picked < 0} onClick={clickScope} />
      {tags.map(
        (name, place) =>
          shown.includes(place) && (
            <Chip
              key={name}
              name={name}
              title={name}
              aria-pressed={place === picked}
              onClick={() => onTag(place === picked ? undefined : name)}
              onContextMenu={deleteTag && ((event) => offerDelete(event, name))}
            />
          ),
      )}
      {hidden.length > 0 && (
        <Chip
          name={`+${hidden.length}`}
          opens
          aria-label={t('list.more-tags', { count: hidden.length })}
          onClick={clickMore}
        />
      )}
      <div ref={measure} className={styles.measure} aria-hidden="true" inert>
        <Chip name={scope.label} opens={!!scope.menu} />
        {tags.map((name) => (
          <Chip key={name} name={name} />
        ))}
        <Chip name={`+${tags.length}`} opens />
      </div>
      {sheet === 'more' && (
        <TagPickerSheet tags={hidden} tag={tag} onPick={onTag} onClose={() => setSheet(undefined)} />
      )}
      {deleteTag && typeof sheet === 'object' && (
        <DeleteTagSheet {...deleteTag} name={sheet.deletes} close={() => setSheet(undefined)} />
      )}
    </div>
  );
}

/** The places of the tags that have room. Until that is known, all of them. */
function useFit(tags: readonly string[], scope: string, picked: number) {
  const bar = useRef<HTMLDivElement>(null);
  const measure = useRef<HTMLDivElement>(null);
  const names = tags.join('\n');
  const [known, setKnown] = useState<Omit<TagRoom, 'picked'> & { names: string }>();

  // biome-ignore lint/correctness/useExhaustiveDependencies: the scope's label changes the width of its chip
  useLayoutEffect(() => {
    const [line, chips] = [bar.current, measure.current];
    if (!line || !chips) return;
    let widths: ReturnType<typeof widthsOf> | undefined;
    const refit = () => {
      const room = line.clientWidth;
      // The list is hidden: no chip has a width until it shows.
      if (room === 0) return setKnown(undefined);
      widths ??= widthsOf(chips);
      const next = { names, room, ...widths };
      setKnown((last) => (last?.tags === next.tags && last.room === room ? last : next));
    };
    refit();
    const sizes = new ResizeObserver(refit);
    sizes.observe(line);
    return () => sizes.disconnect();
  }, [names, scope]);

  const shown = known?.names === names ? fitTags({ ...known, picked }) : tags.map((_, place) => place);
  return { bar, measure, shown };
}

function widthsOf(chips: Element): Pick<TagRoom, 'scope' | 'tags' | 'more'> {
  const [scope = 0, ...tags] = Array.from(chips.children, (chip) => chip.getBoundingClientRect().width);
  const more = tags.pop() ?? 0;
  return { scope, tags, more };
}

interface DeleteTagSheetProps extends DeleteTag {
  name: string;
  close: () => void;
}

function DeleteTagSheet({ name, message, onDelete, close }: DeleteTagSheetProps) {
  const [state, setState] = useState<'busy' | 'failed'>();

  function confirm() {
    setState('busy');
    onDelete(name).then(close, () => setState('failed'));
  }

  return (
    <ConfirmSheet
      title={t('list.delete-tag-title', { tag: name })}
      body={message(name)}
      confirm={t('list.delete-tag-confirm')}
      busy={state === 'busy'}
      error={state === 'failed' ? t('list.delete-tag-failed') : undefined}
      onConfirm={confirm}
      onCancel={() => state !== 'busy' && close()}
    />
  );
}
