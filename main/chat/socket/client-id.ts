import { randomUUID } from 'node:crypto';
import { mkdir, readFile, writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';

const CLIENT_ID = /^[0-9a-f-]{36}$/i;

/** The id by which the back end knows this installation from one connection to the next. */
export function persistentClientId(file: string): () => Promise<string> {
  let id: Promise<string> | undefined;
  return () => {
    // A disk that was full once must not keep the chat offline until the next start.
    id ??= readOrMake(file).catch((failure) => {
      id = undefined;
      throw failure;
    });
    return id;
  };
}

async function readOrMake(file: string): Promise<string> {
  const kept = (await readFile(file, 'utf8').catch(() => '')).trim();
  if (CLIENT_ID.test(kept)) return kept;
  const made = randomUUID();
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, made, { mode: 0o600 });
  return made;
}
