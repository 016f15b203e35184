/*
 * Shows the shared folders, a second section of usual folders that aren't shared yet and, once a
 * row asks for it, a sheet with that folder's grants. Lists come down from the two hooks, and each
 * write to the folders goes through change, which takes over the list that comes back. Both hooks
 * write to one problem text, since useGrants gets the setter of useFolders. That text stands under
 * the rows, or in the sheet while one is open.
 */
import { useState } from 'react';
import type { StandingGrant } from '../../../../main/agents/daemon/core-status.ts';
import type { ListedFolder } from '../../../../main/agents/folders/shared-folder.ts';
import { useApi } from '../../../kit/api.tsx';
import { onThis } from '../../../kit/formats/device-wording.ts';
import { t } from '../../../kit/translator.ts';
import { ActionRow, Row, RowButton } from '../../rows/row.tsx';
import { Alert, Note, Rows, Section } from '../../rows/section.tsx';
import { tildify } from '../tildify.ts';
import { FolderRow } from './folder-row.tsx';
import { GrantsSheet } from './grants-sheet.tsx';
import { useFolders } from './use-folders.ts';
import { useGrants } from './use-grants.ts';

/** Where the agents of this computer may work, and what they may do there without asking. */
export function Folders() {
  const { agents } = useApi();
  // A plain API call, not a React hook: it runs in a click handler, where no hook may be called,
  // and the local name keeps it from being taken for one.
  const { useUsualFolder: shareUsual } = agents;
  const { folders, offered, problem, setProblem, change } = useFolders();
  const grants = useGrants(setProblem);
  // The path of the one row whose label is being edited; starting on a second row ends the first.
  // A path still matches after a read has replaced the folder objects.
  const [renaming, setRenaming] = useState<string>();
  // A copy taken at the click, not a live view. With three grants and one stopped, the sheet keeps
  // three rows and marks one, while grants.of already gives two.
  const [opened, open] = useState<{ folder: ListedFolder; grants: StandingGrant[] }>();

  function rename({ path, label }: ListedFolder, text?: string) {
    setRenaming(undefined);
    // Giving up (undefined) and an unchanged label write nothing. An emptied text differs from the
    // label and is sent.
    if (text !== undefined && text !== label) change(() => agents.renameFolder(path, text));
  }

  // Until the first read answers, folders is undefined, so neither a folder nor the empty row
  // shows; the empty row needs a list that really has no entries.
  return (
    <>
      <Section caption={t('agents.folders.title')}>
        <Rows coach="shared-folders">
          {folders?.length === 0 && (
            <Row title={t('agents.folders.empty.title')} detail={onThis(t('agents.folders.empty.detail'))} />
          )}
          {folders?.map((folder) => (
            <FolderRow
              key={folder.path}
              folder={folder}
              grants={grants}
              renaming={folder.path === renaming}
              onStartRenaming={() => setRenaming(folder.path)}
              onRename={(text) => rename(folder, text)}
              onSetDefault={() => change(() => agents.setDefaultFolder(folder.path))}
              onOpenGrants={() => open({ folder, grants: grants.of(folder.path) })}
              onRemove={() => change(() => agents.removeFolder(folder.path))}
            />
          ))}
          <ActionRow
            icon="plus"
            title={t('agents.folders.add')}
            onClick={() => change(() => agents.addFolder())}
          />
        </Rows>
        {problem && !opened && <Alert>{problem}</Alert>}
        <Note>{t('agents.folders.note')}</Note>
      </Section>
      {offered.length > 0 && (
        <Section caption={t('agents.folders.usual.title')}>
          <Rows>
            {offered.map(({ path, label }) => (
              <Row key={path} icon="files" title={label} detail={tildify(path)}>
                <RowButton
                  aria-label={t('agents.folders.usual.use-named', { name: label })}
                  onClick={() => change(() => shareUsual(path))}
                >
                  {t('agents.folders.usual.use')}
                </RowButton>
              </Row>
            ))}
          </Rows>
          <Note>{t('agents.folders.usual.note')}</Note>
        </Section>
      )}
      {opened && (
        <GrantsSheet
          label={opened.folder.label}
          grants={opened.grants}
          all={grants}
          problem={problem}
          onClose={() => open(undefined)}
        />
      )}
    </>
  );
}
