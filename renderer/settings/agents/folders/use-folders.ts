/*
 * Holds the shared folders, read on mount and then every three seconds, and takes over at once the
 * list that a write returns. The usual folders are read only once with each start of the effect;
 * which of them are still on offer is worked out anew on each render, so one that gets shared
 * leaves the offers.
 */
import { useEffect, useState } from 'react';
import type { FolderOffer, ListedFolder } from '../../../../main/agents/folders/shared-folder.ts';
import { useApi } from '../../../kit/api.tsx';
import { failureText } from '../../../kit/data/failure-text.ts';
import { useProblem } from '../../../kit/data/late-failures.ts';
import { withKnownParts } from '../../../kit/data/unchanged-parts.ts';
import { onThis } from '../../../kit/formats/device-wording.ts';
import { t } from '../../../kit/translator.ts';

const FOLDERS_REREAD_MS = 3000;

/** The folders that this computer shares with its agents. The user's phone can change them too, so they are read on. */
export function useFolders() {
  const { agents } = useApi();
  const [folders, setFolders] = useState<ListedFolder[]>();
  const [offers, setOffers] = useState<FolderOffer[]>([]);
  const [problem, setProblem] = useProblem();

  useEffect(() => {
    // Turned off by the cleanup, so that an answer still under way sets no state after the
    // component has gone.
    let isWanted = true;
    const read = () =>
      agents.listFolders().then(
        (listed) => isWanted && setFolders((known) => withKnownParts(known, listed)),
        () => isWanted && setProblem(onThis(t('agents.folders.read-failed'))),
      );
    read();
    const timer = setInterval(read, FOLDERS_REREAD_MS);
    // A failure here stays silent: the offers remain empty and no problem is raised.
    agents.usualFolders().then(
      (usual) => isWanted && setOffers(usual),
      () => {},
    );
    return () => {
      isWanted = false;
      clearInterval(timer);
    };
  }, [agents, setProblem]);

  /** Changes the folders; does nothing where the user chose none. */
  async function change(write: () => Promise<ListedFolder[] | null>) {
    setProblem(undefined);
    try {
      const listed = await write();
      // An empty list counts as an answer and is taken, as after the last folder was removed; only
      // null leaves the list as it was.
      if (listed) setFolders(listed);
    } catch (error) {
      setProblem(failureText(error, t('agents.folders.change-failed')));
    }
  }

  // Compares exact paths: offers A and B with A shared leave B. Before the first list arrives
  // nothing is filtered out.
  const offered = offers.filter(({ path }) => !folders?.some((folder) => folder.path === path));
  return { folders, offered, problem, setProblem, change };
}
