/** The bytes of files, apart from the records that describe them: in a folder, or in memory where there is none. */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { isMissingFile } from '../../../main/base/record-file.ts';

export interface Contents {
  read: (id: string) => Buffer | undefined;
  write: (id: string, bytes: Uint8Array) => void;
}

/** Begins with what the accounts hold. */
export function keepContents(folder: string | undefined, seeds: ReadonlyMap<string, Buffer>): Contents {
  const held = new Map(seeds);
  if (!folder) return { read: (id) => held.get(id), write: (id, bytes) => held.set(id, Buffer.from(bytes)) };

  const fileOf = (id: string) => join(folder, 'contents', encodeURIComponent(id));
  return {
    read(id) {
      try {
        return readFileSync(fileOf(id));
      } catch (failure) {
        if (isMissingFile(failure)) return held.get(id);
        throw failure;
      }
    },
    write(id, bytes) {
      mkdirSync(join(folder, 'contents'), { recursive: true });
      writeFileSync(fileOf(id), bytes);
    },
  };
}

/** The name under which the bytes of an agent's output are kept. */
export function outputContent(personId: string, path: string): string {
  return `${personId}/${path}`;
}
