/** The logs that Claude and Codex keep of their own sessions. They are only read, and only for where the work was. */
import { open, stat } from 'node:fs/promises';
import { isAbsolute, join } from 'node:path';
import { namesIn, pathsIn } from '../../base/folder-names.ts';
import { jsonOf } from '../../base/values/json.ts';
import { recordOf, textOf } from '../../base/values/stored-values.ts';

const HEAD_BYTES = 65_536;

/** Newest first. */
export async function claudeRecords(claude: string): Promise<string[]> {
  const projects = await pathsIn(join(claude, 'projects'));
  const logs = (await Promise.all(projects.map(pathsIn))).flat().filter((path) => path.endsWith('.jsonl'));
  const dated = await Promise.all(
    logs.map(async (path) => ({ path, at: (await stat(path).catch(() => undefined))?.mtimeMs ?? 0 })),
  );
  return dated.sort((one, other) => other.at - one.at).map(({ path }) => path);
}

/** Newest first. They lie in folders by year, month and day, so the older ones needn't be listed. */
export async function codexRecords(codex: string, limit: number): Promise<string[]> {
  const logs: string[] = [];
  async function walk(folder: string, levelsLeft: number): Promise<void> {
    for (const name of (await namesIn(folder)).sort().reverse()) {
      if (logs.length >= limit) return;
      if (levelsLeft > 0) await walk(join(folder, name), levelsLeft - 1);
      else if (name.startsWith('rollout-') && name.endsWith('.jsonl')) logs.push(join(folder, name));
    }
  }
  await walk(join(codex, 'sessions'), 3);
  return logs;
}

/** The folder that a session worked in. */
export async function folderIn(log: string): Promise<string | undefined> {
  for (const line of (await headOf(log).catch(() => '')).split('\n')) {
    const { cwd, payload } = recordOf(jsonOf(line));
    const folder = textOf(cwd) ?? textOf(recordOf(payload).cwd);
    if (folder !== undefined && isAbsolute(folder)) return folder;
  }
  return undefined;
}

async function headOf(path: string): Promise<string> {
  const file = await open(path);
  try {
    const { buffer, bytesRead } = await file.read(Buffer.allocUnsafe(HEAD_BYTES), 0, HEAD_BYTES, 0);
    return buffer.toString('utf8', 0, bytesRead);
  } finally {
    await file.close();
  }
}
