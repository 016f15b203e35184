/** Which parts of a document are unfolded. Each is named by its JSON Pointer, the whole document by an empty text. */
export interface TreeState {
  /** Whatever lies less deep opens by itself. */
  depth: number;
  /** What the user opened and closed. */
  toggled: ReadonlyMap<string, boolean>;
  /** How many children are drawn where the user asked for more. */
  shown: ReadonlyMap<string, number>;
}

/** A long list is drawn so many children at a time. */
export const PAGE = 500;

const untouched = (depth: number): TreeState => ({ depth, toggled: new Map(), shown: new Map() });

export const INITIAL_TREE = untouched(2);

export function expandAll(): TreeState {
  return untouched(Number.POSITIVE_INFINITY);
}

export function collapseAll(): TreeState {
  return untouched(1);
}

export function setOpen(tree: TreeState, path: string, open: boolean): TreeState {
  return { ...tree, toggled: new Map(tree.toggled).set(path, open) };
}

export function showMore(tree: TreeState, path: string): TreeState {
  return { ...tree, shown: new Map(tree.shown).set(path, (tree.shown.get(path) ?? PAGE) + PAGE) };
}
