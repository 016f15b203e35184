/*
 * Shows files in three settings: the library's list, the preview for files that are opened
 * elsewhere, and the outputs of an agent. Each component makes its own bridge from the shared
 * answers and adds the operations its view needs on top. The list's specimens differ in how one
 * operation, `library.fileChanges`, behaves: it gives rows, gives none, throws or is left
 * unanswered. The sample records are built once, at module load, and shared.
 */
import { useState } from 'react';
import type { AgentOutput } from '../../main/conversation/files/agent-output.ts';
import type { LibraryFile } from '../../main/library/records/library-file.ts';
import type { ConversationFile } from '../conversation/outputs/conversation-files.ts';
import { FilesView } from '../files/list/files-view.tsx';
import { FilesTab } from '../files/outputs/files-tab.tsx';
import { ApiProvider } from '../kit/api.tsx';
import type { ColumnDivider } from '../kit/columns/column-handle.tsx';
import { ListDividerContext } from '../kit/columns/columns-context.ts';
import { ExternalPreview, type ExternalPreviewProps } from '../viewers/external-preview.tsx';
import { type Answers, bridgeWith, wholeList } from './frame/bridge.ts';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';
import styles from './viewers.module.css';

const nothing = () => {};

/**
 * The position of an ending also decides the file's size, date, tags and length of name, so
 * inserting one in the middle changes the files after it. The empty ending stands for a file about
 * which little is known.
 */
const NAMES = ['.md', '.png', '.pdf', '.xlsx', '.mp3', '.mp4', '.html', '.zip', '.key', ''];

/**
 * Place 1 is a .png with the long title, 7 bytes, a session title and the date 2026-03-02. Sizes
 * grow by powers of seven, up to 5,764,801 bytes at place 8. The date pattern has room for one
 * digit: place 9 would give day "010", but its ending is empty, so it gets no date.
 */
const FILES: LibraryFile[] = NAMES.map((ending, place) => ({
  id: `file-${place}`,
  name: `${place % 4 === 1 ? words.longTitle : words.title}${ending}`,
  mimeType: ending === '.md' ? 'text/markdown' : undefined,
  size: ending ? 7 ** place : undefined,
  sessionTitle: place % 3 === 1 ? words.longTitle : undefined,
  updatedAt: ending ? `2026-03-0${place + 1}T09:00:00Z` : undefined,
  tags: place % 2 === 0 ? [words.person] : [],
}));

/**
 * `library.fileChanges` is left out on purpose of the shared answers: a section without a `list`
 * then stays waiting for its files. `library.getFile` gives the first file and its text whichever
 * id is asked for.
 */
const ANSWERS: Answers = {
  'cache.get': () => null,
  'library.getFile': () => ({
    file: FILES[0],
    text: `# ${words.title}\n\n${words.sentence}`,
    truncated: false,
  }),
  'library.gone': () => [],
  'files.capabilities': () => ({ quickLook: false, share: false }),
  'files.previewable': (name) => String(name).endsWith('.pdf'),
  'files.thumbnail': () => null,
  'window.showMenu': () => undefined,
};

/**
 * Equal bounds and empty handlers pin the column to the given width.
 */
const divider = (value: number): ColumnDivider => ({
  value,
  min: value,
  max: value,
  drag: nothing,
  step: nothing,
  reset: nothing,
  commit: nothing,
});

interface SectionProps {
  /** What the library answers when it is asked for its files. */
  list?: () => LibraryFile[];
  /**
   * Width of the list column in pixels, handed to the divider as its value and both its bounds.
   */
  width?: number;
}

function Section({ list, width = 360 }: SectionProps) {
  // Spreading an undefined `list` adds nothing, so the request for files stays open. The bridge is
  // made on the first render only; a different `list` passed later has no effect on it.
  const [api] = useState(() =>
    bridgeWith({ ...ANSWERS, ...(list && { 'library.fileChanges': () => wholeList(list()) }) }),
  );
  const [selectedId, select] = useState<string>();
  return (
    <ApiProvider api={api}>
      <ListDividerContext value={divider(width)}>
        <div className={styles.place}>
          <FilesView
            selectedId={selectedId}
            onSelect={select}
            onOpenSession={nothing}
            onAsk={nothing}
            onSendTo={nothing}
            onOpenStorage={nothing}
            onOpenElsewhere={nothing}
          />
        </div>
      </ListDividerContext>
    </ApiProvider>
  );
}

/**
 * The return type `never` lets this pass where a function returning files is expected. It throws
 * while the bridge's async `invoke` runs, so the caller gets a rejected promise and not an
 * exception at the call.
 */
function offline(): never {
  throw new Error('Noriva can’t be reached. Check your connection.');
}

const COMMANDS = { preview: nothing, open: nothing, reveal: nothing };
/**
 * The ids double as React keys and must stay distinct. The entries vary what the preview has to go
 * on: with and without a size, with quick look on or off, and one that can only be opened, with a
 * reason.
 */
const PLACES: Omit<ExternalPreviewProps, 'commands'>[] = [
  { file: { id: 'keynote', name: `${words.longTitle}.key`, size: 2_400_000 }, quickLook: true },
  { file: { id: 'pdf', name: `${words.title}.pdf`, size: 900 }, quickLook: false },
  { file: { id: 'other', name: `${words.title}.sketch` }, quickLook: false },
  { file: { id: 'film', name: `${words.title}.mov` }, openOnly: true, reason: words.sentence },
];

function LeftToTheSystem() {
  // The shared answers are enough here, as the files come in as props and the commands do nothing.
  const [api] = useState(() => bridgeWith(ANSWERS));
  return (
    <ApiProvider api={api}>
      {PLACES.map((props) => (
        <div key={props.file.id} className={styles.card}>
          <ExternalPreview {...props} commands={COMMANDS} />
        </div>
      ))}
    </ApiProvider>
  );
}

/**
 * The id is reused as the hash, so two versions with the same name still differ in content as far
 * as their records tell.
 */
function made(id: string, name: string, state: AgentOutput['state']): AgentOutput {
  return {
    id,
    name,
    path: name,
    mime: '',
    bytes: 4096,
    source: 'claude',
    origin: 'created',
    sha256: id,
    state,
  };
}

/**
 * One path with three versions, then four files with a single version each. Between them they
 * cover the states stored, local, large, pending and gone. The ids are unique across all paths,
 * because the tab is given one output id, "2", and that must point to the middle version of
 * plan.md alone.
 */
const MADE: ConversationFile[] = [
  {
    path: 'plan.md',
    versions: [
      { output: made('3', 'plan.md', 'stored') },
      { output: made('2', 'plan.md', 'stored') },
      { output: made('1', 'plan.md', 'local') },
    ],
  },
  ...[
    made('4', 'film.mp4', 'large'),
    made('5', 'notes.txt', 'pending'),
    made('6', 'table.csv', 'gone'),
    made('7', `${words.longTitle}.zip`, 'stored'),
  ].map((output): ConversationFile => ({ path: output.path, versions: [{ output }] })),
];

/** A file in each of its states, and one with what it was before. */
function MadeByAnAgent() {
  // The extra answers are spread after the shared ones. Preparing an output reports `unavailable`
  // as an ordinary result, so it resolves and doesn't reject.
  const [api] = useState(() =>
    bridgeWith({
      ...ANSWERS,
      'agents.outputs.info': () => ({}),
      'agents.outputs.opened': nothing,
      'agents.outputs.prepare': () => ({ ok: false, reason: 'unavailable' }),
    }),
  );
  return (
    <ApiProvider api={api}>
      <div className={styles.column}>
        <FilesTab sessionId="session" files={MADE} outputId="2" />
      </div>
    </ApiProvider>
  );
}

/**
 * The arrows are created once with this object, so each keeps its identity as a component and the
 * state inside survives a new render of the page.
 */
export const specimens: Specimens = {
  'The files': () => <Section list={() => FILES} />,
  'The files, with room for them': () => <Section list={() => FILES} width={560} />,
  'Files on their way': () => <Section />,
  'Files that can’t be read': () => <Section list={offline} />,
  'No files': () => <Section list={() => []} />,
  'Left to the system': LeftToTheSystem,
  'Made by an agent': MadeByAnAgent,
};
