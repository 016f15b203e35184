/** The shared folders as pages work with them. A page shares only what the person picked, or what it was offered. */
import { t } from '../../../catalogs/app-language.ts';
import type { FolderOffer } from './shared-folder.ts';
import { FolderError, type SharedFolders } from './shared-folders.ts';

export interface PageFoldersDeps {
  folders: SharedFolders;
  usualFolders: () => Promise<FolderOffer[]>;
  chooseFolder: () => Promise<string | undefined>;
}

export function createPageFolders({ folders, usualFolders, chooseFolder }: PageFoldersDeps) {
  let offeredFolders: FolderOffer[] = [];

  return {
    listFolders: folders.readFolders,
    removeFolder: folders.removeFolder,
    setDefaultFolder: folders.setDefaultFolder,
    renameFolder: folders.renameFolder,
    async addFolder() {
      const chosen = await chooseFolder();
      return chosen === undefined ? null : folders.addFolder(chosen);
    },
    async usualFolders() {
      const [usual, shared] = await Promise.all([usualFolders(), folders.readFolders()]);
      offeredFolders = usual.filter(({ path }) => !shared.some((folder) => folder.path === path));
      return offeredFolders;
    },
    async useUsualFolder(path: string) {
      if (!offeredFolders.some((offer) => offer.path === path))
        throw new FolderError(t('errors.folder-gone'));
      return folders.addFolder(path);
    },
  };
}
