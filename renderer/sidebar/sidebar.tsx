/**
 * The way to everything in the window: the meeting under way, the library, the user's threads, and their account. It
 * is drawn with every change of what runs, so all that grows with the number of threads stands behind a memo.
 */
import { type ReactNode, useMemo, useState } from 'react';
import { useSame } from '../kit/data/use-same.ts';
import { t } from '../kit/translator.ts';
import { Fold } from './blocks/fold.tsx';
import { SectionHeader } from './blocks/headers.tsx';
import { ComputersContext } from './blocks/signal.tsx';
import { AccountBlock } from './footer/account-block.tsx';
import { FootNotes } from './footer/foot-notes.tsx';
import { useGuideCard } from './guide/use-guide-card.ts';
import { InputsContext, type SidebarInputs, useInputs } from './inputs.ts';
import type { Expansion } from './list/folding-list.tsx';
import { MeetingRows } from './meeting/meeting-rows.tsx';
import { ThreadSheets } from './menus/thread-sheets.tsx';
import { useThreadCommands } from './menus/use-thread-commands.ts';
import { LibraryRows, SearchRow } from './rows/library-rows.tsx';
import { RailMainRow } from './rows/main-chat-row.tsx';
import styles from './sidebar.module.css';
import { usePick } from './threads/use-pick.ts';
import { type ThreadLists, useThreadLists } from './threads/use-thread-lists.ts';
import { ThreadsPart } from './threads-part.tsx';

export function Sidebar(inputs: SidebarInputs) {
  const { agents, auth, rail, onDeleteThreads } = inputs;
  const computers = useSame(agents.devices.map(({ deviceId, name, online }) => ({ deviceId, name, online })));
  const lists = useThreadLists(inputs);
  const topics = useExpansion();
  const conversations = useExpansion();
  const pick = usePick(inputs, lists, topics.expanded);
  const { commands, writes, error, sheet, closeSheet } = useThreadCommands({ inputs, lists, pick });
  const guide = useGuideCard(auth, agents);

  const pieces: Pieces = {
    threads: <ThreadsPart {...{ lists, commands, topics, conversations, error }} picked={pick.ids} />,
    notes: <FootNotes guide={guide} />,
    account: <AccountBlock onGetStarted={guide.bringBack} />,
  };
  return (
    <InputsContext value={inputs}>
      <ComputersContext value={computers}>
        <nav
          className={styles.sidebar}
          aria-label={t('sidebar.label')}
          data-sidebar
          data-rail={rail && (rail.threads ? 'threads' : 'icons')}
        >
          {rail ? <Rail {...pieces} lists={lists} /> : <Column {...pieces} />}
        </nav>
      </ComputersContext>
      {sheet && (
        <ThreadSheets {...{ sheet, writes, onDeleteThreads }} onClearPick={pick.clear} onClose={closeSheet} />
      )}
    </InputsContext>
  );
}

type Pieces = Record<'threads' | 'notes' | 'account', ReactNode>;

function Column({ threads, notes, account }: Pieces) {
  const { folded, onFold } = useInputs();
  const showsLibrary = !folded.includes('library');
  return (
    <div className={styles.column}>
      <div className={styles.head}>
        <SearchRow />
      </div>
      <div className={styles.rows} data-scrolls>
        <MeetingRows />
        <SectionHeader title={t('sidebar.library')} open={showsLibrary} onFold={() => onFold('library')} />
        <Fold open={showsLibrary}>
          <LibraryRows />
        </Fold>
        {threads}
      </div>
      <div className={styles.foot}>
        {notes}
        {account}
      </div>
    </div>
  );
}

function Rail({ threads, notes, account, lists }: Pieces & { lists: ThreadLists }) {
  const { rail } = useInputs();
  return (
    <>
      <div className={styles.column} data-icons-only>
        <div className={styles.rows}>
          <MeetingRows />
          <SearchRow />
          <hr />
          <LibraryRows />
          <hr />
          <RailMainRow lists={lists} />
        </div>
        <div className={styles.foot}>{account}</div>
      </div>
      {rail?.threads && (
        <div className={`${styles.column} ${styles.beside}`}>
          <div className={styles.rows} data-scrolls>
            {threads}
          </div>
          <div className={styles.foot}>{notes}</div>
        </div>
      )}
    </>
  );
}

function useExpansion(): Expansion {
  const [expanded, setExpanded] = useState(false);
  return useMemo(() => ({ expanded, toggle: () => setExpanded(!expanded) }), [expanded]);
}
