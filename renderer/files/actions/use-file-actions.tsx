/** What the files' screen does with its files, what it asks before, and what it says afterwards. */
import { type ReactNode, useState } from 'react';
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import type { TagChange } from '../../../main/library/records/tags.ts';
import { useApi } from '../../kit/api.tsx';
import { nameParts } from '../../kit/files/file-kind.ts';
import { onThis } from '../../kit/formats/device-wording.ts';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { NameSheet, NewTagSheet } from '../../kit/layers/name-sheet.tsx';
import { t } from '../../kit/translator.ts';
import {
  addedNotice,
  deletedNotice,
  type FileNotice,
  failure,
  renamedNotice,
  savedNotice,
} from './file-notices.ts';
import { deleteFiles, tagFiles, uploadFiles } from './file-writes.ts';
import { sayOfFiles, sayOutcome, useFileNotice } from './last-notice.ts';

type Asked =
  | { kind: 'delete'; ids: readonly string[] }
  | { kind: 'new-tag'; ids: readonly string[] }
  | { kind: 'rename'; file: LibraryFile };

const MAX_NAME = 255;

export interface FileActions {
  notice: FileNotice | undefined;
  sheet: ReactNode;
  /** Says of a command of the system that it failed. */
  run: (command: Promise<unknown>) => void;
  drag: (fileId: string) => void;
  download: (ids: readonly string[]) => void;
  /** A new tag is named first. */
  tag: (ids: readonly string[], choice: 'new' | TagChange) => void;
  askToDelete: (ids: readonly string[]) => void;
  askToRename: (file: LibraryFile) => void;
  add: (paths: readonly string[]) => void;
}

export function useFileActions(reload: () => void): FileActions {
  const { files, library } = useApi();
  const notice = useFileNotice();
  const [asked, setAsked] = useState<Asked>();
  const close = () => setAsked(undefined);

  async function tagged(ids: readonly string[], change: TagChange): Promise<FileNotice | undefined> {
    const full = await tagFiles(library, ids, change);
    return full > 0 ? { text: t('files.tags-full', { count: full }) } : undefined;
  }

  function tag(ids: readonly string[], choice: 'new' | TagChange) {
    if (choice === 'new') setAsked({ kind: 'new-tag', ids });
    else sayOutcome(tagged(ids, choice), t('sessions.tags-failed'));
  }

  async function added(paths: readonly string[]): Promise<FileNotice> {
    const results = await uploadFiles(files, paths);
    if (results.some(({ ok }) => ok)) reload();
    return addedNotice(results);
  }

  function sheetOf(about: Asked): ReactNode {
    if (about.kind === 'rename') {
      const { id } = about.file;
      const { base, extension } = nameParts(about.file);
      const rename = async (name: string) => renamedNotice(await library.renameFile(id, name + extension));
      return (
        <NameSheet
          title={t('files.rename-title')}
          label={t('files.name')}
          value={base}
          suffix={extension}
          maxLength={MAX_NAME - extension.length}
          onSave={(name) => sayOutcome(rename(name), t('files.rename-failed'))}
          onClose={close}
        />
      );
    }
    const { kind, ids } = about;
    const count = ids.length;
    if (kind === 'new-tag')
      return (
        <NewTagSheet
          what={count === 1 ? t('files.this-file') : t('files.count', { count })}
          onAdd={(name) => tag(ids, { add: [name], remove: [] })}
          onClose={close}
        />
      );
    const remove = async () => deletedNotice(count, await deleteFiles(library, ids));
    return (
      <ConfirmSheet
        title={t('files.delete-title', { count })}
        body={onThis(t(count === 1 ? 'files.delete-body-one' : 'files.delete-body-many'))}
        confirm={t('sessions.delete-count', { count })}
        onConfirm={() => {
          close();
          sayOutcome(remove(), t('files.delete-failed'));
        }}
        onCancel={close}
      />
    );
  }

  return {
    notice,
    sheet: asked && sheetOf(asked),
    run: (command) => command.catch(() => sayOfFiles(failure(t('files.open-failed')))),
    drag(fileId) {
      files.startDrag(fileId).then(
        (began) => began || sayOfFiles({ text: t('files.drag-not-ready') }),
        () => sayOfFiles(failure(t('files.drag-failed'))),
      );
    },
    download(ids) {
      // Whoever chose no folder is told nothing.
      const saved = files.download([...ids]).then((outcome) => (outcome ? savedNotice(outcome) : undefined));
      sayOutcome(saved, t('files.download-failed'), t('files.saving', { count: ids.length }));
    },
    tag,
    askToDelete: (ids) => setAsked({ kind: 'delete', ids }),
    askToRename: (file) => setAsked({ kind: 'rename', file }),
    add(paths) {
      sayOutcome(added(paths), t('files.add-failed'), t('files.adding', { count: paths.length }));
    },
  };
}
