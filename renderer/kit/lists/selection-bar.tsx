/*
 * Draws a toolbar for the selected rows, with their count, the actions given as children and a
 * button that clears the selection. At its first drawing it notes the list that holds the focus,
 * and when it goes it hands that list to giveFocusBack. BarButton is the common shape of the
 * actions; TagsButton builds on it to open a menu of tags and to report what was chosen.
 */
import { type ComponentProps, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import type { TagChange } from '../../../main/library/records/tags.ts';
import { IconButton } from '../controls/icon-button.tsx';
import { Icon } from '../icons/icon.tsx';
import { giveFocusBack } from '../layers/focus.ts';
import { useMenu } from '../menus/use-menu.ts';
import { type Tagged, tagChoice, tagItems, tagVocabulary } from '../tags/tags.ts';
import { t } from '../translator.ts';
import styles from './selection-bar.module.css';

interface SelectionBarProps {
  count: number;
  onClear: () => void;
  children: ReactNode;
}

/** What can be done with all the selected rows. */
export function SelectionBar({ count, onClear, children }: SelectionBarProps) {
  const bar = useRef<HTMLDivElement>(null);
  // Whose rows are selected: once they are dealt with, the next keys are for the others in it.
  const [list] = useState(() => document.activeElement?.closest('[role="listbox"], [role="grid"]') ?? null);
  // A layout effect's cleanup runs in the same commit that removes the bar, so the focus is dealt
  // with before the next paint.
  useLayoutEffect(() => {
    const element = bar.current;
    return () => {
      if (element) giveFocusBack(element, list);
    };
  }, [list]);
  return (
    <div className={styles.place}>
      <div ref={bar} className={styles.bar} data-raised role="toolbar" aria-label={t('list.selection')}>
        <span className={styles.count}>{t('list.selected', { count })}</span>
        <hr />
        {children}
        <hr />
        <IconButton
          small
          icon="close"
          label={t('list.clear-selection')}
          hint={t('list.clear-selection-key')}
          onClick={onClear}
        />
      </div>
    </div>
  );
}

interface BarButtonProps extends Pick<ComponentProps<'button'>, 'disabled' | 'onClick' | 'children'> {
  label: string;
  danger?: boolean;
  /** What the button opens is open. */
  pressed?: boolean;
}

/**
 * The other props are spread first, so they can't replace the type, the class or the states set
 * here. Without pressed there is no aria-expanded at all, while false tells that something closed
 * can be opened.
 */
export function BarButton({ label, danger = false, pressed, children, ...rest }: BarButtonProps) {
  return (
    <button
      {...rest}
      type="button"
      className={styles.button}
      data-danger={danger || undefined}
      aria-expanded={pressed}
      title={danger ? label : undefined}
    >
      <span>{label}</span>
      {danger && <Icon name="trash" />}
      {children}
    </button>
  );
}

interface TagsButtonProps {
  /** The whole list: its tags are offered. */
  among: readonly Tagged[];
  selected: readonly Tagged[];
  onTag: (choice: 'new' | TagChange) => void;
}

export function TagsButton({ among, selected, onTag }: TagsButtonProps) {
  const [isOpen, setIsOpen] = useState(false);
  const openMenu = useMenu();

  return (
    <BarButton
      label={t('list.tags')}
      pressed={isOpen}
      onClick={(event) => {
        // Worked out at the click and kept until the pick, so that the picked id is read against
        // the same vocabulary that the items were made from.
        const vocabulary = tagVocabulary(among);
        setIsOpen(true);
        openMenu(event, tagItems(vocabulary, selected), (id) => {
          const choice = tagChoice(id, vocabulary, selected);
          if (choice) onTag(choice);
        }).finally(() => setIsOpen(false));
      }}
    />
  );
}
