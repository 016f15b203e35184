/** A folder of this computer that its agents may work in. */
export interface ListedFolder {
  path: string;
  label: string;
  isDefault: boolean;
  /** The product's own folder. */
  noriva?: boolean;
}

/** A folder worth sharing. */
export interface FolderOffer {
  path: string;
  label: string;
}
