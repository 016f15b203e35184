/**
 * Files on their way to a to-do, to the draft of one, or to a session. They belong to the page, not to a pane: they
 * go on when the pane closes, follow a draft into the to-do that it becomes, and wait for a lost connection.
 */
import { useCallback, useSyncExternalStore } from 'react';
import type { BridgeObject } from '../../main/bridge/tables/bridge-object.ts';
import type { FileReference } from '../../main/conversation/message/handed-context.ts';
import type { DeviceFile } from '../../main/files/send-file.ts';
import type { CarriedItem } from '../composer/draft/carried-item.ts';
import { failureText } from '../kit/data/failure-text.ts';
import { lateFailures } from '../kit/data/late-failures.ts';
import { createStore } from '../kit/data/store.ts';
import type { DraftKind } from '../kit/page/kept-drafts.ts';
import { undoRemoval } from './held-removal.ts';

/** A file of this device, or one that has no place on it. */
export type NewFile = Extract<CarriedItem, { kind: 'device' | 'pasted' }>;

export type Upload = NewFile & {
  /** "uploaded" waits for its draft to become a to-do, or for its session to list it. */
  status: 'uploading' | 'uploaded' | 'failed' | 'offline';
  /** For a file of a session. */
  sessionId?: string;
  /** The file as the library has it. */
  stored?: FileReference;
};

export interface UploadBridge {
  files: Pick<BridgeObject['files'], 'attachTodo' | 'attachSession'>;
  library: Pick<BridgeObject['library'], 'updateTodo'>;
}

const NO_UPLOADS: readonly Upload[] = [];

/** The uploads, by what they are attached to: a to-do's id, a draft's key or a session's. */
const uploads = createStore<ReadonlyMap<string, readonly Upload[]>>(new Map());
const liveDrafts = new Set<string>();
/** What became of the other drafts: a to-do, or nothing. */
const endedDrafts = new Map<string, string | undefined>();
let lastBridge: UploadBridge | undefined;
/** What somebody has before them, and where they see what fails. */
const inSight: string[] = [];

export function uploadsOf(holder: string): readonly Upload[] {
  return uploads.get().get(holder) ?? NO_UPLOADS;
}

export function useTodoUploads(holder: string): readonly Upload[] {
  const follow = useCallback((listener: () => void) => followUploads(holder, listener), [holder]);
  return useSyncExternalStore(follow, () => uploadsOf(holder));
}

/** For a screen that shows them. */
export function followUploads(holder: string, listener: () => void): () => void {
  const stop = uploads.subscribe(listener);
  inSight.push(holder);
  return () => {
    stop();
    inSight.splice(inSight.indexOf(holder), 1);
  };
}

export function sessionHolder(sessionId: string): string {
  return `session:${sessionId}`;
}

/** What the files of a new draft are held under. */
export function draftKey(): string {
  const key = `draft:${crypto.randomUUID()}`;
  liveDrafts.add(key);
  return key;
}

/** The files of a draft that have been stored already. */
export function storedFilesOf(key: string): FileReference[] {
  return uploadsOf(key).flatMap(({ stored }) => stored ?? []);
}

export function adoptDraft(api: UploadBridge, key: string, todoId: string) {
  const moved = uploadsOf(key);
  endDraft(key, todoId);
  write(todoId, [...uploadsOf(todoId), ...moved]);
  for (const { id, status } of moved) if (status === 'uploaded') run(api, id);
}

/** Drops the uploads of a draft that was discarded. */
export function forgetDraft(key: string) {
  endDraft(key, undefined);
}

function endDraft(key: string, todoId: string | undefined) {
  liveDrafts.delete(key);
  endedDrafts.set(key, todoId);
  write(key, NO_UPLOADS);
}

/** A file that was chosen for a draft may come when that has become a to-do, or nothing. */
export function startUploads(
  api: UploadBridge,
  chosenFor: string,
  files: readonly NewFile[],
  sessionId?: string,
) {
  const holder = endedDrafts.has(chosenFor) ? endedDrafts.get(chosenFor) : chosenFor;
  if (holder === undefined || files.length === 0) return;
  const started = files.map((file): Upload => ({ ...file, status: 'uploading', sessionId }));
  write(holder, [...uploadsOf(holder), ...started]);
  for (const { id } of started) run(api, id);
}

export function retryUpload(api: UploadBridge, holder: string, id: string) {
  if (isIdle(holder, id)) run(api, id);
}

export function discardUpload(holder: string, id: string) {
  if (isIdle(holder, id)) dropUpload(holder, id);
}

/** Whatever is still under way then finds nothing to attach the file to. */
export function dropUpload(holder: string, id: string) {
  write(
    holder,
    uploadsOf(holder).filter((upload) => upload.id !== id),
  );
}

/** What reached its session while nobody looked is among its files by now, unless it has been deleted since. */
export function dropArrived(holder: string) {
  for (const { id, status, sessionId } of uploadsOf(holder))
    if (status === 'uploaded' && sessionId !== undefined) dropUpload(holder, id);
}

/** Drops all uploads, for the next account. */
export function forgetTodoUploads() {
  liveDrafts.clear();
  endedDrafts.clear();
  uploads.set(new Map());
  undoRemoval();
}

async function run(api: UploadBridge, id: string) {
  if (!lastBridge) window.addEventListener('online', resume);
  lastBridge = api;
  change(id, { status: 'uploading' });
  try {
    const stored = find(id)?.upload.stored ?? (await store(api, id));
    const found = find(id);
    if (!found || !stored) return;
    const waits = liveDrafts.has(found.holder) || found.upload.sessionId !== undefined;
    change(id, { stored, status: waits ? 'uploaded' : 'uploading' });
    if (waits) return;
    await api.library.updateTodo(found.holder, { attach: [stored] });
    dropUpload(found.holder, id);
  } catch (failure) {
    change(id, { status: navigator.onLine ? 'failed' : 'offline' });
    tellIfUnseen(id, failure);
  }
}

/** Whoever has gone on to something else takes the file for attached. */
function tellIfUnseen(id: string, failure: unknown) {
  const { holder = '', upload } = find(id) ?? {};
  const isLost = upload?.status === 'failed' && !upload.stored;
  if (isLost && !inSight.includes(holder)) lateFailures.tell(failureText(failure));
}

function resume() {
  if (lastBridge) resumeUploads(lastBridge);
}

/** Tries again what waits for a connection, or was left by an earlier page. */
export function resumeUploads(api: UploadBridge) {
  const all = [...uploads.get().values()].flat();
  for (const { id, status } of all) if (status === 'offline') run(api, id);
}

/**
 * What is still to come outlives the page, by what it is attached to. A pasted picture has no file to find it by,
 * and ends with the page.
 */
export const unfinishedUploads: DraftKind = {
  name: 'upload',
  subscribe: uploads.subscribe,
  *written() {
    for (const holder of uploads.get().keys()) {
      const left = unfinishedOf(holder);
      if (left.length > 0) yield [holder, JSON.stringify(left)];
    }
  },
  has: (holder) => unfinishedOf(holder).length > 0,
  restore(holder, left) {
    const restored = JSON.parse(left).map((upload: Upload) => ({ ...upload, id: crypto.randomUUID() }));
    write(holder, [...uploadsOf(holder), ...restored]);
  },
  forget: forgetTodoUploads,
};

/** The core goes on by itself with what is on its way to a session: sent again, it would be there twice. */
function unfinishedOf(holder: string): Upload[] {
  if (liveDrafts.has(holder)) return [];
  return uploadsOf(holder)
    .filter(({ kind }) => kind === 'device')
    .flatMap((upload): Upload[] => {
      const { status, sessionId, stored } = upload;
      // It waits for its author, who may not have seen that it failed.
      if (status === 'failed') return stored ? [] : [upload];
      const goesOn = status === 'offline' || (status === 'uploading' && !sessionId);
      return goesOn ? [{ ...upload, status: 'offline' }] : [];
    });
}

async function store({ files }: UploadBridge, id: string): Promise<FileReference | undefined> {
  const upload = find(id)?.upload;
  if (!upload) return undefined;
  const file: DeviceFile =
    upload.kind === 'device'
      ? { kind: 'path', path: upload.path }
      : { kind: 'pasted', name: upload.name, mime: upload.mime, bytes: upload.data };
  return upload.sessionId === undefined
    ? files.attachTodo(file)
    : files.attachSession(upload.sessionId, file);
}

function find(id: string): { holder: string; upload: Upload } | undefined {
  for (const [holder, held] of uploads.get()) {
    const upload = held.find((each) => each.id === id);
    if (upload) return { holder, upload };
  }
  return undefined;
}

function isIdle(holder: string, id: string): boolean {
  return uploadsOf(holder).some((upload) => upload.id === id && upload.status !== 'uploading');
}

function change(id: string, part: Pick<Upload, 'status'> & Partial<Pick<Upload, 'stored'>>) {
  const holder = find(id)?.holder;
  if (holder === undefined) return;
  write(
    holder,
    uploadsOf(holder).map((upload) => (upload.id === id ? { ...upload, ...part } : upload)),
  );
}

function write(holder: string, held: readonly Upload[]) {
  const next = new Map(uploads.get());
  if (held.length > 0) next.set(holder, held);
  else next.delete(holder);
  uploads.set(next);
}
