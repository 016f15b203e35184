/** Keeps the daemon's list of built-in agents to what the account may use, without ever cutting a turn off for it. */
import { readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { oneAtATime } from '../../base/one-at-a-time.ts';
import { isMissingFile } from '../../base/record-file.ts';
import { writeStateFile } from '../state-folder/state-folder.ts';
import { ACP_CATALOG } from './acp-catalog.ts';
import { applyAcpChange, type Restartable } from './acp-registry.ts';

export interface AcpCatalogSyncDeps {
  stateDir: string;
  enabled: () => boolean;
  core: Restartable;
  log: (line: string) => void;
}

export interface AcpCatalogSync {
  /** For just before the daemon starts. */
  prepare: () => Promise<void>;
  flagsChanged: () => Promise<void>;
  turnsRunning: (count: number) => void;
}

export function createAcpCatalogSync({ stateDir, enabled, core, log }: AcpCatalogSyncDeps): AcpCatalogSync {
  /** The running daemon began with another list than the file's. */
  let pending = false;
  let turns = 0;
  // Two writes at once would share one temporary file.
  const inTurn = oneAtATime();
  const write = () => inTurn(() => syncAcpCatalog(stateDir, enabled()));

  async function flagsChanged(): Promise<void> {
    try {
      if (await write()) pending = true;
    } catch (failure) {
      // The daemon makes its folder when it first starts, which writes the list too.
      const reason = isMissingFile(failure) ? 'its folder is not there yet' : failure;
      log(`[agents] the built-in agents wait for this computer to connect: ${reason}`);
      return;
    }
    if (pending) await applyAcpChange([], core);
  }

  return {
    async prepare() {
      pending = false;
      await write();
    },
    flagsChanged,
    turnsRunning(count) {
      const becameIdle = turns > 0 && count === 0;
      turns = count;
      if (pending && becameIdle) flagsChanged().catch(() => undefined);
    },
  };
}

/** Answers whether the file had to change. */
async function syncAcpCatalog(stateDir: string, enabled: boolean): Promise<boolean> {
  const acpCatalogFile = join(stateDir, 'acp-catalog.json');
  const wanted = enabled ? `${JSON.stringify(ACP_CATALOG.map(({ name }) => name))}\n` : undefined;
  if (wanted === (await readFile(acpCatalogFile, 'utf8').catch(() => undefined))) return false;
  if (wanted === undefined) await rm(acpCatalogFile, { force: true });
  else await writeStateFile(acpCatalogFile, wanted);
  return true;
}
