/*
 * Shows one view of the memory and lets its passages be changed. The page comes from useMemoryPage
 * and is handed to the editor, which gives newer pages back through setPage. Draft, busy and
 * notice live in the editor's store, which Passages subscribes to, so they don't depend on the
 * component staying mounted. Only the question whether to remove a passage is state of the screen.
 */
import { useLayoutEffect, useState } from 'react';
import type { MemoryPage, MemoryPart, MemoryView } from '../../../main/library/settings/ai-memory.ts';
import { useApi } from '../../kit/api.tsx';
import { useTellLate } from '../../kit/data/late-failures.ts';
import { useStore } from '../../kit/data/store.ts';
import { ErrorNotice } from '../../kit/feedback/error-notice.tsx';
import { SettingsSkeleton } from '../../kit/feedback/skeleton.tsx';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { t } from '../../kit/translator.ts';
import { ActionRow, Row } from '../rows/row.tsx';
import { RowMenu } from '../rows/row-menu.tsx';
import { Note, Rows, Section } from '../rows/section.tsx';
import { ForgetSection } from './forget-section.tsx';
import { type MemoryEditing, openMemoryEditing } from './memory-editing.ts';
import { samePart } from './memory-parts.ts';
import { Passage } from './passage.tsx';
import { PassageEditor } from './passage-editor.tsx';
import { TAB_LABEL } from './tab-label.ts';
import { useMemoryPage } from './use-memory-page.ts';

interface MemoryTabProps {
  /** Key the component by it: a draft belongs to its view. */
  view: MemoryView;
  /** A memory can be brought along from another AI. */
  transfer: boolean;
}

export function MemoryTab({ view, transfer }: MemoryTabProps) {
  const api = useApi();
  const { page, failed, setPage, reload } = useMemoryPage();
  // Made once per mount. Another view needs another key, or the editor of the former view would
  // stay in use.
  const [editing] = useState(() => openMemoryEditing(api, view));
  const tellLate = useTellLate();
  // Runs after each change of the page and before the browser paints, so a click meets an editor
  // that knows the page on screen. Nothing is undone on leaving: a save still under way can then
  // report through tellLate.
  useLayoutEffect(
    () => editing.follow({ page, keep: setPage, tellLate }),
    [editing, page, setPage, tellLate],
  );

  // Comes before the check for a page, so that a failed load shows its retry and not the skeleton.
  if (failed) return <ErrorNotice message={t('memory.load-failed')} onRetry={reload} />;
  if (!page) return <SettingsSkeleton />;
  return (
    <>
      {page.state === 'legacy' && <Note>{t('memory.preview')}</Note>}
      <Passages page={page} view={view} transfer={transfer} editing={editing} />
      {view === 'recent' && page.updates.length > 0 && (
        <Section caption={t('memory.updates')}>
          <Rows>
            {page.updates.map((update) => (
              <Passage key={update.key} part={update} />
            ))}
          </Rows>
          <Note>{t('memory.updates-description')}</Note>
        </Section>
      )}
      <ForgetSection editing={editing} />
    </>
  );
}

interface PassagesProps extends MemoryTabProps {
  page: MemoryPage;
  editing: MemoryEditing;
}

function Passages({ page, view, transfer, editing }: PassagesProps) {
  const { draft, busy, notice } = useStore(editing.state);
  // Holds the passage itself and not its place, which may shift when a newer page arrives while
  // the sheet is open.
  const [removing, setRemoving] = useState<MemoryPart>();
  const parts = page[view];
  // One draft at a time: menus and the row for a new note are gone while something is written or
  // saved, and on a page that isn't ready, such as a legacy one.
  const canBegin = page.state === 'ready' && !busy && !draft;

  const original = draft?.original;
  // Is -1 for a new note as well as for a passage that is gone, and in both cases the editor goes
  // below the rows. Among equal passages the first is taken, as rebaseMemoryDraft does.
  const edited = original ? parts.findIndex((part) => samePart(part, original)) : -1;
  // The fixed key lets React move the editor from its row to the end of the list without mounting
  // it anew.
  const editor = draft && (
    <PassageEditor
      key="editor"
      draft={draft}
      busy={busy}
      failure={notice}
      onChange={editing.type}
      onCancel={editing.cancel}
      onSave={() => void editing.save()}
    />
  );
  const rows = parts.map((part, place) =>
    place === edited && editor ? (
      editor
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: two passages may say the same
      <Passage key={place} part={part}>
        {canBegin && (
          <RowMenu
            label={t('memory.passage', { n: place + 1 })}
            onEdit={() => editing.begin(part)}
            onRemove={() => setRemoving(part)}
          />
        )}
      </Passage>
    ),
  );

  return (
    <Section label={TAB_LABEL[view]}>
      <Note>{t('memory.description')}</Note>
      <Rows>
        {/* A draft whose passage is gone stays in sight, to be copied: among the others, so that it keeps its text. */}
        {edited < 0 && editor ? [...rows, editor] : rows}
        {parts.length === 0 && !draft && (
          <Row title={t('memory.empty.title')} detail={emptyWords(view, transfer)} />
        )}
        {canBegin && <ActionRow icon="plus" title={t('memory.add-note')} onClick={() => editing.begin()} />}
      </Rows>
      {removing && (
        <ConfirmSheet
          title={t('memory.remove-title')}
          body={t('memory.remove-description')}
          confirm={t('common.remove')}
          onCancel={() => setRemoving(undefined)}
          onConfirm={() => {
            // Closes the sheet at once. The next line still has the passage, since this render's
            // value doesn't change with the state.
            setRemoving(undefined);
            void editing.remove(removing);
          }}
        />
      )}
    </Section>
  );
}

/**
 * The recent view has the same words with or without the import; only the other one mentions it.
 */
function emptyWords(view: MemoryView, transfer: boolean): string {
  if (view === 'recent') return t('memory.empty.recent');
  return t(transfer ? 'memory.empty.about-import' : 'memory.empty.about');
}
