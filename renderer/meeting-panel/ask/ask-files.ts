/** The files that were pasted for the next question. */
import type { Translate } from '../../../catalogs/translator.ts';
import { MAX_AGENT_FILES } from '../../../main/bridge/limits.ts';
import type { DeviceFile } from '../../../main/files/send-file.ts';
import { MAX_NORIVA_FILE_BYTES } from '../../../main/files/uploads/file-limits.ts';
import { LIMIT_TEXT, MAX_ATTACH_LOOK } from '../../kit/attachments/attachment-limits.ts';
import { readPastedImage } from '../../kit/attachments/pasted-image.ts';
import { createStore } from '../../kit/data/store.ts';

export interface AskFile {
  id: number;
  name: string;
  thumb?: string;
  send: DeviceFile;
}

export type AskFiles = ReturnType<typeof createAskFiles>;

export function createAskFiles(pathFor: (file: File) => string, t: Translate) {
  /** The notes say what was not added, or why the question was not asked. */
  const strip = createStore<{ items: readonly AskFile[]; notes: readonly string[] }>({
    items: [],
    notes: [],
  });
  let nextId = 0;
  let reading = 0;
  /** The press of Ask that waits for the files. */
  let pressed: (() => void) | undefined;

  /** A text says why it can't be attached. */
  async function read(file: File): Promise<AskFile | string> {
    const id = nextId++;
    const path = pathFor(file);
    if (path) return { id, name: path.replace(/^.*[\\/]/, ''), send: { kind: 'path', path } };
    const picture = await readPastedImage(file, MAX_NORIVA_FILE_BYTES);
    if (!picture.ok) return picture.said;
    const { name, mime, bytes, thumb } = picture;
    return { id, name, thumb, send: { kind: 'pasted', name, mime, bytes } };
  }

  return {
    strip,
    async add(files: readonly File[]): Promise<void> {
      reading += 1;
      const results = await Promise.all(files.slice(0, MAX_ATTACH_LOOK).map(read)).finally(() => {
        reading -= 1;
      });
      const items = [...strip.get().items, ...results.filter((result) => typeof result !== 'string')];
      const notes = results.filter((result) => typeof result === 'string');
      if (files.length > MAX_ATTACH_LOOK || items.length > MAX_AGENT_FILES)
        notes.push(t(LIMIT_TEXT, { max: MAX_AGENT_FILES }));
      strip.set({ items: items.slice(0, MAX_AGENT_FILES), notes });
      // The question stays where one of them wasn't added.
      if (notes.length > 0) pressed = undefined;
      if (reading > 0) return;
      const ask = pressed;
      pressed = undefined;
      ask?.();
    },
    /** Also while they are still being read. */
    hasAny: () => reading > 0 || strip.get().items.length > 0,
    /** Answers whether files are still being read. Then `ask` follows. */
    awaited(ask: () => void): boolean {
      if (reading > 0) pressed = ask;
      return reading > 0;
    },
    remove: (id: number) =>
      strip.set({ items: strip.get().items.filter((item) => item.id !== id), notes: [] }),
    note: (sentence: string) => strip.set({ ...strip.get(), notes: [sentence] }),
    take(): readonly AskFile[] {
      const { items } = strip.get();
      pressed = undefined;
      strip.set({ items: [], notes: [] });
      return items;
    },
  };
}
