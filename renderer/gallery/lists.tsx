/*
 * Puts the kit's list parts together as working specimens: a searchable list of ten thousand rows,
 * a grid of tiles, tag bars, a tag editor and link rows. In the large list, search, tag and
 * deletions narrow the items to `found`, and the ids of those, in order, drive both the virtual
 * rows and the selection. The grid shares the row component and the selection hook, but draws all
 * its tiles. State is kept in the components, so a reload brings everything back.
 */
import {
  type MouseEvent,
  type ReactNode,
  type RefCallback,
  useDeferredValue,
  useMemo,
  useRef,
  useState,
} from 'react';
import type { MenuEntry } from '../../main/shell/windows/window-records.ts';
import { ApiProvider } from '../kit/api.tsx';
import { SearchField } from '../kit/controls/search-field.tsx';
import { Empty } from '../kit/feedback/empty.tsx';
import { AddRow, CaptionedRows, LinkRow } from '../kit/lists/link-rows.tsx';
import { ListOptions, SortDisc } from '../kit/lists/list-options.tsx';
import { ListTitle } from '../kit/lists/list-title.tsx';
import { MultiPlaceholder } from '../kit/lists/multi-placeholder.tsx';
import rowStyles from '../kit/lists/rows.module.css';
import { BarButton, SelectionBar, TagsButton } from '../kit/lists/selection-bar.tsx';
import { SendToMenuButton } from '../kit/lists/send-to-menu-button.tsx';
import { useListSelection } from '../kit/lists/use-list-selection.ts';
import { useVirtualRows } from '../kit/lists/use-virtual-rows.ts';
import { AgentMark } from '../kit/marks/agent-mark.tsx';
import { TagBar } from '../kit/tags/tag-bar.tsx';
import { TagEditor } from '../kit/tags/tag-editor.tsx';
import { hasTag, tagsOf } from '../kit/tags/tags.ts';
import { providerNameOf } from '../kit/threads/agent-names.ts';
import { type RecipientMenuProps, RecipientsContext } from '../kit/threads/recipients.ts';
import { t } from '../kit/translator.ts';
import { bridgeWith } from './frame/bridge.ts';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';
import styles from './lists.module.css';

const nothing = () => {};

interface Item {
  /**
   * Ties together the React key, the selection, the measured height and `data-row-id`, so it has
   * to be unique within a list.
   */
  id: string;
  title: string;
  /** What is searched. */
  text: string;
  /**
   * At most one per item here. An item without any shows a person's name in that line.
   */
  tags: string[];
}

/**
 * Mixes the chosen language with English and includes a long one, to try how tags are fitted and
 * cut.
 */
const TAGS = [words.title, 'Ferry', 'Tour', 'Budget', 'Very long tag, 24 letters', 'Press', 'Crew', 'Later'];

/**
 * Items are made from their position alone, so the same count gives the same items.
 */
function itemsOf(count: number): Item[] {
  return Array.from({ length: count }, (_, place) => {
    // Place 4 becomes "5 " and the long title, and so does every ninth item after it. The number
    // in front keeps titles apart and gives the search something to find.
    const title = `${place + 1} ${place % 9 === 4 ? words.longTitle : words.title}`;
    // Every third item is tagged. Place 3 gets the tag at index 3, "Budget", and place 9 the one
    // at index 1, since 9 % 8 is 1. Three and eight share no factor, so 24 items are enough to use
    // all eight tags.
    const tags = place % 3 === 0 ? [TAGS[place % TAGS.length] ?? ''] : [];
    // The text is in lower case because the search is lowered too and then compared with a plain
    // `includes`.
    return { id: `item-${place}`, title, text: title.toLowerCase(), tags };
  });
}

const MANY = itemsOf(10_000);

/** There is no core to draw a menu: its first item is chosen at once. */
const firstOfMenu = bridgeWith({
  'window.showMenu': (items) => {
    // An empty menu, or one that begins with a separator, yields undefined: nothing was chosen.
    const [first] = items as MenuEntry[];
    return first && !first.separator ? first.id : undefined;
  },
});

function WithMenus({ children }: { children: ReactNode }) {
  return <ApiProvider api={firstOfMenu}>{children}</ApiProvider>;
}

/** As every list column is put together. */
function List({ items }: { items: readonly Item[] }) {
  const [search, setSearch] = useState('');
  const [tag, setTag] = useState<string>();
  const [shown, setShown] = useState<string>();
  // Deleting only hides: the ids collect here and are filtered out, while `items` stays as it was
  // passed in.
  const [deleted, setDeleted] = useState<ReadonlySet<string>>(new Set());
  const list = useRef<HTMLDivElement>(null);

  // Collected from all items and not from `found`; otherwise choosing one tag would take the
  // others out of the bar.
  const tags = useMemo(() => tagsOf(items), [items]);
  // Typing never waits for the list.
  const sought = useDeferredValue(search.trim().toLowerCase());
  // An item must pass all three tests: not deleted, matching the tag, and containing the search
  // text. An empty search is contained in every text, so it lets all through.
  const found = useMemo(
    () => items.filter((item) => !deleted.has(item.id) && hasTag(item, tag) && item.text.includes(sought)),
    [items, deleted, tag, sought],
  );
  // Must list exactly the rows of `found` in the same order, since the indices from `rows` are
  // used to slice `found`. Memoized so that a render for another reason passes on the same array.
  const order = useMemo(() => found.map(({ id }) => id), [found]);

  // Only the rows from `start` to `end` are drawn, and two empty blocks hold the height before and
  // after them. As a row can't be counted from the page, it is told its position: with `start` at
  // 200, the first one drawn is number 201 of `found.length`. The estimate of 45 pixels serves
  // rows that haven't been measured.
  const rows = useVirtualRows({ keys: order, estimate: 45, scroller: list });
  // The selection gets `reveal` from the virtual rows because the row it moves to may not be in
  // the page, and so couldn't be scrolled to as an element.
  const selection = useListSelection({
    order,
    selectedId: shown,
    onSelect: setShown,
    // Builds a new set from the latest one; changing the old set in place wouldn't cause a render.
    onDelete: (ids) => setDeleted((before) => new Set([...before, ...ids])),
    reveal: rows.reveal,
    listRef: list,
  });
  const { selected, selecting, multi, ids, focusId } = selection;
  // The records behind the selected ids, for the tags button and the send menu. With no multiple
  // selection it is empty at once, without a pass over ten thousand items.
  const picked = useMemo(
    () => (multi ? items.filter(({ id }) => selected.has(id)) : []),
    [items, multi, selected],
  );

  return (
    <div className={styles.screen}>
      <div className={styles.column}>
        <header>
          <ListTitle title={t('sessions.title')} count={found.length} />
          <SortDisc label={t('list.options')} items={[]} onChoose={nothing} disabled={selecting} />
          <ListOptions
            selecting={selecting}
            onStart={() => {
              selection.startSelecting();
              // The keys are handled on the list element, so the focus has to leave the button
              // that was pressed for them to work.
              list.current?.focus();
            }}
            onDone={selection.clear}
          />
        </header>
        <SearchField label={t('sessions.filter')} value={search} onChange={setSearch} />
        <TagBar
          label={t('list.tags')}
          scope={{ label: t('speakers.all') }}
          tags={tags}
          tag={tag}
          onTag={setTag}
          disabled={selecting}
        />
        <div
          ref={rows.attach}
          className={`${rowStyles.rows} ${styles.scroller}`}
          role="listbox"
          aria-label={t('sessions.title')}
          aria-multiselectable
          tabIndex={0}
          data-several={multi || undefined}
          onKeyDown={selection.onKeyDown}
        >
          <div style={{ height: rows.before }} />
          {found.slice(rows.start, rows.end).map((item, drawn) => (
            <Row
              key={item.id}
              item={item}
              place={rows.start + drawn + 1}
              of={found.length}
              selected={selected.has(item.id)}
              measure={rows.measure(item.id)}
              onClick={(event) => selection.click(event, item.id)}
            />
          ))}
          <div style={{ height: rows.after }} />
          {found.length === 0 && <Empty title={t('list.no-matching-tag', { tag: search })} />}
        </div>
        {multi && (
          <SelectionBar count={ids.length} onClear={selection.clear}>
            <TagsButton among={items} selected={picked} onTag={nothing} />
            <SendToMenuButton
              items={() => picked.map(({ id, title }) => ({ kind: 'session', id, title }))}
              targets={nothing}
              onSent={selection.clear}
            />
            <BarButton danger label={t('common.delete')} onClick={() => setDeleted(new Set(ids))} />
          </SelectionBar>
        )}
      </div>
      <output>
        {multi ? (
          <MultiPlaceholder>{ids.length}</MultiPlaceholder>
        ) : (
          items.find(({ id }) => id === focusId)?.title
        )}
      </output>
    </div>
  );
}

interface RowProps {
  item: Item;
  /** Which of how many it is, where not all are drawn. */
  place?: number;
  /**
   * Size of the whole filtered list, not of the part that is drawn.
   */
  of?: number;
  selected: boolean;
  /**
   * Given by the virtual list to learn the real height of a row. Tiles leave it out.
   */
  measure?: RefCallback<HTMLElement>;
  onClick: (event: MouseEvent) => void;
}

/**
 * An option of either the list or the grid. It takes clicks only; keys arrive at the listbox
 * around it, which keeps the focus. Without `place` and `of` the two ARIA attributes are left off,
 * which is right where all the options are in the page.
 */
function Row({ item, place, of, selected, measure, onClick }: RowProps) {
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the list takes the keys
    // biome-ignore lint/a11y/useFocusableInteractive: the focus stays on the list
    <div
      ref={measure}
      className={styles.row}
      role="option"
      aria-selected={selected}
      aria-posinset={place}
      aria-setsize={of}
      data-row-id={item.id}
      onClick={onClick}
    >
      <strong>{item.title}</strong>
      <span>{item.tags.join(' · ') || words.person}</span>
    </div>
  );
}

const FEW = itemsOf(11);

/** Tiles are reached by all four arrows. */
function Grid() {
  const [shown, setShown] = useState<string>();
  const list = useRef<HTMLDivElement>(null);
  // The items are a constant of the module, so the order is worked out once.
  const order = useMemo(() => FEW.map(({ id }) => id), []);
  const selection = useListSelection({
    order,
    selectedId: shown,
    onSelect: setShown,
    // The computed style gives the tracks as they were laid out, such as "120px 120px 120px",
    // which splits into 3. Being a function, it can be asked again after the width has changed.
    // Before the element exists the answer is 1.
    columns: () => (list.current ? getComputedStyle(list.current).gridTemplateColumns.split(' ').length : 1),
    listRef: list,
  });
  return (
    <div
      ref={list}
      className={`${rowStyles.tiles} ${styles.grid}`}
      role="listbox"
      aria-label={t('files.title')}
      aria-multiselectable
      tabIndex={0}
      onKeyDown={selection.onKeyDown}
    >
      {FEW.map((item) => (
        <Row
          key={item.id}
          item={item}
          selected={selection.selected.has(item.id)}
          onClick={(event) => selection.click(event, item.id)}
        />
      ))}
    </div>
  );
}

/**
 * The four bars share one chosen tag, so a choice made in one is seen at every width. The bar of
 * 320 pixels gets thirty tags in place of the usual eight, to try an overflow in number as well as
 * in width.
 */
function Bars() {
  const [tag, setTag] = useState<string | undefined>('Tour');
  const many = Array.from({ length: 30 }, (_, place) => `${words.title} ${place + 1}`);
  return [520, 320, 180, 90].map((width) => (
    <div key={width} style={{ width }}>
      <TagBar
        label={t('list.tags')}
        scope={{ label: t('speakers.all'), menu: { items: () => [], onChoose: nothing } }}
        tags={width === 320 ? many : TAGS}
        tag={tag}
        onTag={setTag}
        deleteTag={{
          message: () => t('list.delete-tag-sessions', { count: 3 }),
          // Rejects every time, so confirming a deletion leads to the failed case.
          onDelete: () => Promise.reject(new Error()),
        }}
      />
    </div>
  ));
}

function Editor() {
  // The editor holds no list of its own here: it reports a name, and the new array comes back to
  // it as `tags`. Removing filters by name, so equal names would go together.
  const [tags, setTags] = useState(['Ferry', words.title]);
  return (
    <TagEditor
      tags={tags}
      onAdd={(name) => setTags([...tags, name])}
      onRemove={(name) => setTags(tags.filter((each) => each !== name))}
    />
  );
}

function Links() {
  const [current, setCurrent] = useState<string>();
  // The title serves as the row's identity, so exactly the row that was opened last is current.
  // Two rows with the same title would both be marked.
  const row = (title: string) => ({ title, current: title === current, onOpen: () => setCurrent(title) });
  return (
    <div style={{ width: 420 }}>
      <CaptionedRows caption={t('sessions.from-session')}>
        <LinkRow icon="circle" {...row(words.title)} />
        <LinkRow icon="circleDone" done {...row(words.longTitle)} />
        <LinkRow icon="clock" time={words.person} {...row(words.person)}>
          {words.sentence.repeat(4)}
        </LinkRow>
        <LinkRow icon="share" title={words.sentence} />
        <AddRow label={t('automations.add')} onClick={nothing} />
      </CaptionedRows>
    </div>
  );
}

/** Stands in for the composer's menu. */
function Recipients({ threads, close, onSelect }: RecipientMenuProps) {
  // The first entry closes the menu and then reports `noriva` as the recipient. The entries for
  // threads only close it.
  return (
    <>
      <button
        type="button"
        role="menuitem"
        onClick={() => {
          close();
          onSelect({ kind: 'noriva' });
        }}
      >
        <AgentMark provider="noriva" size="xs" />
        {providerNameOf('noriva')}
      </button>
      {threads.map(({ sessionId, title }) => (
        <button key={sessionId} type="button" role="menuitem" onClick={close}>
          {title}
        </button>
      ))}
    </>
  );
}

/**
 * The list needs both providers: the bridge that answers menus at once, and the context that
 * supplies the body of the send menu.
 */
function ManyRows() {
  return (
    <WithMenus>
      <RecipientsContext value={{ MenuBody: Recipients, askChoices: () => [] }}>
        <List items={MANY} />
      </RecipientsContext>
    </WithMenus>
  );
}

/**
 * Specimens that need menus are wrapped here, and the others run without a provider of their own.
 */
export const specimens: Specimens = {
  'Ten thousand rows': ManyRows,
  'Tiles in a grid': Grid,
  'Tags of a list, in less and less room': () => (
    <WithMenus>
      <Bars />
    </WithMenus>
  ),
  'Tags of an item': Editor,
  'What a detail leads to': Links,
};
