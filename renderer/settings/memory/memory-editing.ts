/**
 * Changing one view of the memory. The product AI writes it too, so every save names the version that it was made on,
 * and what the user typed is put into the newest one, or stays to be copied where its place is gone.
 */
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type {
  ForgetProgress,
  MemoryPage,
  MemoryPart,
  MemoryView,
} from '../../../main/library/settings/ai-memory.ts';
import { createStore } from '../../kit/data/store.ts';
import { t } from '../../kit/translator.ts';
import { rebaseMemoryDraft, samePart } from './memory-parts.ts';

interface MemoryBridge {
  account: { memory: Pick<BridgeObject['account']['memory'], 'get' | 'save' | 'forget'> };
}

export interface MemoryDraft {
  /** Absent for a new note. */
  original?: MemoryPart;
  /** With the marks that people don't see. */
  content: string;
  /** The memory changed meanwhile: the text can be put into the newest version, or its passage is gone. */
  conflict?: 'retry' | 'moved';
}

export interface MemoryEditingState {
  draft?: MemoryDraft;
  busy: boolean;
  notice?: string;
  /** The notice is that forgetting has stopped on its way, and can go on. */
  paused: boolean;
}

/** What the screen knows of the memory, and where it takes what it is told of it. */
interface MemoryScreen {
  page: MemoryPage | undefined;
  keep: (page: MemoryPage) => void;
  /** Whoever has left the view by now would take what failed for done. */
  tellLate: (problem: string) => void;
}

export type MemoryEditing = ReturnType<typeof createMemoryEditing>;

/** Where something was written last. */
const begun = new Map<MemoryView, MemoryEditing>();

/** For a view that opens: what was being written when it was left is still there. */
export function openMemoryEditing(api: MemoryBridge, view: MemoryView): MemoryEditing {
  const left = begun.get(view);
  return left?.state.get().draft ? left : createMemoryEditing(api, view);
}

/** The account has left. */
export const forgetMemoryEditing = () => begun.clear();

export function createMemoryEditing({ account: { memory } }: MemoryBridge, view: MemoryView) {
  const state = createStore<MemoryEditingState>({ busy: false, paused: false });
  const change = (changed: Partial<MemoryEditingState>) => state.set({ ...state.get(), ...changed });
  const say = (notice?: string, paused = false) => ({ notice, paused });
  let screen: MemoryScreen | undefined;
  /** How far forgetting has come, and what it has left in place until there. */
  let forgetting: Pick<ForgetProgress, 'cursor' | 'unattributed'> = { cursor: null, unattributed: 0 };

  function fail(notice: string, paused = false) {
    change(say(notice, paused));
    screen?.tellLate(notice);
  }

  function take(page: MemoryPage) {
    if (!screen) return;
    screen = { ...screen, page };
    screen.keep(page);
  }

  function rebased(original: MemoryPart | undefined, content: string): MemoryPart[] | undefined {
    return screen?.page && rebaseMemoryDraft(screen.page[view], original, content);
  }

  async function write(baseVersionId: string, parts: MemoryPart[]): Promise<boolean> {
    change({ busy: true, ...say() });
    const saved = await memory
      .save({ intent: 'save_view', baseVersionId, view, parts })
      .catch(() => ({ ok: false as const, conflict: false }));
    if (saved.ok) take(saved.page);
    else if (saved.conflict) await catchUp();
    else fail(t('memory.save-failed'));
    change({ busy: false });
    return saved.ok;
  }

  async function catchUp() {
    const newest = await memory.get().catch(() => undefined);
    if (newest) take(newest);
    const { draft } = state.get();
    // An earlier save arrived, and only its answer got lost.
    if (draft && newest && isSaved(newest[view], draft)) return change({ ...say(), draft: undefined });
    fail(t('memory.changed-try-again'));
    if (!draft) return;
    const fits = newest && rebased(draft.original, draft.content);
    change({ draft: { ...draft, conflict: fits ? 'retry' : 'moved' } });
  }

  const editing = {
    state,
    follow(shown: MemoryScreen) {
      screen = shown;
    },

    begin(original?: MemoryPart) {
      begun.set(view, editing);
      change({ ...say(), draft: { original, content: original?.content ?? '' } });
    },
    cancel: () => change({ ...say(), draft: undefined }),
    type(content: string) {
      const { draft } = state.get();
      if (draft) change({ draft: { ...draft, content, conflict: draft.conflict && 'retry' } });
    },

    async save() {
      const { draft } = state.get();
      if (!draft) return;
      const parts = rebased(draft.original, draft.content);
      const versionId = screen?.page?.versionId;
      if (!versionId || !parts) change({ draft: { ...draft, conflict: 'moved' } });
      else if (await write(versionId, parts)) change({ draft: undefined });
    },

    async remove(part: MemoryPart) {
      const parts = rebased(part, '');
      const versionId = screen?.page?.versionId;
      if (versionId && parts) await write(versionId, parts);
      else change(say(t('memory.changed-try-again')));
    },

    async forget() {
      change({ busy: true, ...say() });
      const step = await memory.forget(forgetting.cursor ?? undefined).catch(() => undefined);
      if (step?.page) take(step.page);
      if (step) {
        const unattributed = forgetting.unattributed + step.unattributed;
        forgetting = { cursor: step.cursor ?? forgetting.cursor, unattributed };
      }
      change({ busy: false });
      if (!step || step.failure) fail(t('memory.forget-failed'));
      else if (!step.done) fail(t('memory.cleanup-paused'), true);
      else {
        change(say(forgottenNotice(forgetting.unattributed)));
        forgetting = { cursor: null, unattributed: 0 };
      }
    },
  };
  return editing;
}

function isSaved(parts: readonly MemoryPart[], { original, content }: MemoryDraft): boolean {
  const isReplaced = !original || !parts.some((part) => samePart(part, original));
  return isReplaced && parts.some((part) => part.content === content);
}

function forgottenNotice(unattributed: number): string {
  return unattributed > 0
    ? t('memory.forgotten-unattributed', { notes: unattributed })
    : t('memory.forgotten');
}
