/*
 * Offers every thread that may be the main chat behind a link button, along with new threads to
 * begin. The groups from pickerGroups are narrowed by the search, flattened into one list of rows
 * and drawn virtually, so a row outside the visible stretch has no element in the page. A click,
 * or a key press handled by pressAmongChoices, ends in onThread or onNew. Both close the popover
 * before they ask for the change.
 */
import { useMemo, useRef, useState } from 'react';
import type { AgentsView } from '../../../main/agents/computer/agents-status.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import { showMainChatFailure } from '../../conversation/main-chat/main-chat-notice.ts';
import { setMainChat } from '../../conversation/main-chat/set-main-chat.ts';
import { useApi } from '../../kit/api.tsx';
import { Button } from '../../kit/controls/button.tsx';
import { FocusedSearch } from '../../kit/controls/search-field.tsx';
import { formatShortAgo } from '../../kit/formats/time.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { meantChoice, pressAmongChoices } from '../../kit/layers/menu-keys.ts';
import { Popover } from '../../kit/layers/popover.tsx';
import { useVirtualRows } from '../../kit/lists/use-virtual-rows.ts';
import { AgentMark, type MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import type { MainChat } from '../../kit/threads/main-chat.ts';
import { t } from '../../kit/translator.ts';
import styles from './main-chat-picker.module.css';
import { matchingGroups, type PickerGroup, type PickerThread, pickerGroups } from './picker-groups.ts';
import { NoFolder, newThread } from './picking.ts';

interface MainChatPickerProps {
  agents: AgentsView;
  /**
   * While this is undefined no thread is checked, and threads without messages stay out of the
   * list.
   */
  main: MainChat | undefined;
  chats: readonly LibraryChat[];
  conversations: readonly AgentConversationRow[];
}

/** Any thread can be the main chat. */
export function MainChatPicker(lists: MainChatPickerProps) {
  const api = useApi();

  // The id has to exist before setMainChat can be called. For 'noriva' newThread gives the word
  // 'new' without a request; for an agent it creates the conversation first, which may fail on its
  // own.
  async function begin(provider: MarkedProvider, title: string) {
    try {
      await setMainChat(api, { sessionId: await newThread(api, provider), title });
    } catch (failure) {
      // NoFolder carries words that are ready to show; every other failure gets the general ones.
      showMainChatFailure(failure instanceof NoFolder ? failure.message : t('main-chat.set-failed'));
    }
  }

  return (
    <Popover
      label={t('main-chat.choose')}
      className={styles.layer}
      trigger={({ open, toggle }) => (
        <Button kind="link" size="small" aria-haspopup="dialog" aria-expanded={open} onClick={toggle}>
          {t('main-chat.use-another')}
        </Button>
      )}
    >
      {(close) => (
        <Threads
          {...lists}
          onThread={({ id, title, checked }) => {
            close();
            // Choosing the thread that is the main chat already only closes the popover.
            if (!checked) void setMainChat(api, { sessionId: id, title });
          }}
          onNew={(provider, title) => {
            close();
            void begin(provider, title);
          }}
        />
      )}
    </Popover>
  );
}

interface ThreadsProps extends MainChatPickerProps {
  /**
   * Gets the whole thread and not just its id, because `checked` decides whether a request is
   * sent.
   */
  onThread: (thread: PickerThread) => void;
  /** With the words that were chosen. */
  onNew: (provider: MarkedProvider, title: string) => void;
}

function Threads({ agents, main, chats, conversations, onThread, onNew }: ThreadsProps) {
  const [search, setSearch] = useState('');
  const list = useRef<HTMLElement>(null);

  const mainId = main?.sessionId;
  // Typing in the search doesn't build and sort the groups again; only new lists or another main
  // chat do. Depending on the id keeps a new `main` object for the same thread from doing so.
  const groups = useMemo(
    () => pickerGroups(agents, mainId, chats, conversations),
    [agents, mainId, chats, conversations],
  );
  // Virtual drawing counts rows, so headings, new threads and listed threads share one flat array.
  const rows = useMemo(() => matchingGroups(groups, search).flatMap(rowsOf), [groups, search]);
  const keys = useMemo(() => rows.map(({ key }) => key), [rows]);
  const drawn = useVirtualRows({ keys, estimate: ROW_HEIGHT, scroller: list });

  // Works on the rows and not on the buttons in the page, since a thread further down has no
  // button until it is scrolled to.
  function takeMeant() {
    // A heading can't be chosen, so it must not be taken for the meant row.
    const choices = rows.filter((row) => row.kind !== 'head');
    // A new thread is compared by its words, a listed one by its title. Where nothing is meant,
    // neither callback runs.
    const meant = meantChoice(choices, search, (row) => (row.kind === 'new' ? row.title : row.thread.title));
    if (meant?.kind === 'new') onNew(meant.provider, meant.title);
    else if (meant) onThread(meant.thread);
  }

  return (
    <search
      className={styles.picker}
      onKeyDown={(event) => pressAmongChoices(event.currentTarget, event.nativeEvent, takeMeant)}
    >
      <FocusedSearch label={t('main-chat.search')} value={search} onChange={setSearch} />
      <div ref={drawn.attach} className={styles.threads} role="listbox" aria-label={t('main-chat.choose')}>
        <div style={{ height: drawn.before }} />
        {rows.slice(drawn.start, drawn.end).map((row) => (
          <div key={row.key} ref={drawn.measure(row.key)} role="presentation">
            {row.kind === 'head' && (
              <div className={styles.head} aria-hidden="true">
                <AgentMark provider={row.provider} size="xs" />
                {row.name}
              </div>
            )}
            {row.kind === 'new' && (
              <button
                type="button"
                role="option"
                aria-selected={false}
                onClick={() => onNew(row.provider, row.title)}
              >
                <Icon name="plus" />
                <b>{row.title}</b>
              </button>
            )}
            {row.kind === 'thread' && <ThreadOption thread={row.thread} onChoose={onThread} />}
          </div>
        ))}
        <div style={{ height: drawn.after }} />
      </div>
      {rows.length === 0 && <p>{t('main-chat.no-match', { query: search.trim() })}</p>}
    </search>
  );
}

interface ThreadOptionProps {
  thread: PickerThread;
  onChoose: (thread: PickerThread) => void;
}

function ThreadOption({ thread, onChoose }: ThreadOptionProps) {
  // An `at` of 0 stands for an unknown time, for which no time is drawn.
  const { title, at, checked } = thread;
  return (
    <button
      type="button"
      role="option"
      aria-selected={checked}
      title={title}
      onClick={() => onChoose(thread)}
    >
      <Icon name={checked ? 'check' : 'chat'} />
      <b>{title}</b>
      {at > 0 && <small>{formatShortAgo(at)}</small>}
    </button>
  );
}

/**
 * An estimate only; each drawn row also gets a ref from drawn.measure.
 */
const ROW_HEIGHT = 28;

/**
 * The key serves React, the list of keys and the measuring alike, so it has to be unique over all
 * groups.
 */
type Row = { key: string } & (
  | { kind: 'head'; provider: MarkedProvider; name: string }
  | { kind: 'new'; provider: MarkedProvider; title: string }
  | { kind: 'thread'; thread: PickerThread }
);

/**
 * A group with words for a new thread and two threads gives four rows: heading, new thread, then
 * the threads in their order. The heading comes even for a group with nothing in it, so such
 * groups must be filtered out beforehand. The prefixes keep 'head claude' and 'new claude' apart.
 */
function rowsOf({ provider, name, fresh, threads }: PickerGroup): Row[] {
  return [
    { kind: 'head', key: `head ${provider}`, provider, name },
    ...(fresh ? [{ kind: 'new' as const, key: `new ${provider}`, provider, title: fresh }] : []),
    ...threads.map((thread) => ({ kind: 'thread' as const, key: thread.id, thread })),
  ];
}
