import { type KeyboardEvent, useEffect, useId, useRef } from 'react';
import { MAX_SEARCH } from '../../../main/bridge/limits.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import { COPY, type PlusChoice, type PlusRow } from './plus-groups.ts';
import styles from './plus-menu.module.css';
import { PlusOption } from './plus-option.tsx';
import { type PlusListInputs, usePlusList } from './use-plus-list.ts';
import { TALLEST, useRoomAbove } from './use-room-above.ts';

interface PlusListProps extends PlusListInputs {
  onChoose: (choice: Exclude<PlusChoice, { all: unknown }>) => void;
  onEscape: () => void;
}

/** The open plus menu. The focus stays in its search field, which steers the list. */
export function PlusList({ onChoose, onEscape, ...inputs }: PlusListProps) {
  const list = usePlusList(inputs);
  const { query, focused, lit, drawn } = list;
  const id = useId();
  const popover = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLInputElement>(null);
  const room = useRoomAbove(popover);
  useEffect(() => input.current?.focus(), []);

  const pick = ({ choice }: PlusRow) => ('all' in choice ? list.focusKind(choice.all) : onChoose(choice));

  function showAllKinds() {
    list.focusKind(undefined);
    input.current?.focus();
  }

  function press(event: KeyboardEvent) {
    const { key } = event;
    if (event.nativeEvent.isComposing) return;
    if (key === 'ArrowDown' || key === 'ArrowUp') list.step(key === 'ArrowDown' ? 1 : -1);
    else if (key === 'Enter' && event.target === input.current) lit && pick(lit);
    else if (key === 'Backspace' && focused && query === '') showAllKinds();
    else if (key === 'Escape') onEscape();
    else return;
    event.preventDefault();
    event.stopPropagation();
  }

  const option = (row: PlusRow) => (
    <PlusOption
      id={id + row.key}
      row={row}
      words={list.words}
      lit={row === lit}
      onLight={list.light}
      onPick={pick}
    />
  );
  const searchText = t(focused ? COPY[focused].search : 'chat.plus-search');

  return (
    <div
      ref={popover}
      className={styles.menu}
      style={{ maxHeight: room ?? TALLEST }}
      role="dialog"
      aria-label={t('chat.plus-label')}
      onKeyDown={press}
    >
      <div className={styles.search}>
        <Icon name="search" />
        {focused && (
          <span className={styles.kind}>
            {t(COPY[focused].head)}
            <button type="button" aria-label={t('chat.plus-all-kinds')} onClick={showAllKinds}>
              <Icon name="close" />
            </button>
          </span>
        )}
        <input
          ref={input}
          role="combobox"
          aria-expanded
          aria-controls={id}
          aria-activedescendant={lit && id + lit.key}
          aria-label={searchText}
          placeholder={searchText}
          spellCheck={false}
          maxLength={MAX_SEARCH}
          value={query}
          onChange={(event) => list.search(event.target.value)}
        />
      </div>
      <div
        id={id}
        ref={drawn.attach}
        className={styles.list}
        role="listbox"
        aria-label={t('chat.plus-label')}
        tabIndex={-1}
      >
        <div style={{ paddingTop: drawn.before, paddingBottom: drawn.after }}>
          {list.lines.slice(drawn.start, drawn.end).map((line) => (
            <div key={line.key} ref={drawn.measure(line.key)}>
              {'choice' in line ? (
                option(line)
              ) : (
                <div className={styles.head}>
                  {line.head}
                  {line.note && <span>{line.note}</span>}
                </div>
              )}
            </div>
          ))}
        </div>
      </div>
      {list.foot.map((row) => (
        <div key={row.key} className={styles.foot} role="listbox" aria-label={row.title}>
          {option(row)}
        </div>
      ))}
      <p className={styles.keys}>{t('chat.mention-hint')}</p>
    </div>
  );
}
