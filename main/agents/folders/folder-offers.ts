/**
 * Folders worth sharing, found where the agents have worked before. What a log names is outside input: it is offered
 * only when it really is a project folder of the user's own, links resolved. Nothing here fails.
 */
import { readFile, realpath } from 'node:fs/promises';
import { basename, isAbsolute, join, normalize, relative, sep } from 'node:path';
import {
  type AcpProvider,
  type ConversationAgent,
  isAcpProvider,
} from '../../conversation/threads/agent-providers.ts';
import { claudeRecords, codexRecords, folderIn } from './session-logs.ts';
import type { FolderOffer } from './shared-folder.ts';
import { isFolder } from './shared-folders.ts';

const LOOKED_AT = 20;
const COUNTED = 200;
const MAX_USUAL = 5;
const NOT_PROJECTS = ['Library', 'AppData'];

export interface AgentPlaces {
  home: string;
  claude: string;
  codex: string;
  /** The daemon knows where other agents worked, latest first. */
  acpFolders?: (provider: AcpProvider) => Promise<string[]>;
}

export function agentPlaces(home: string, env: NodeJS.ProcessEnv): AgentPlaces {
  return {
    home,
    claude: env.CLAUDE_CONFIG_DIR || join(home, '.claude'),
    codex: env.CODEX_HOME || join(home, '.codex'),
  };
}

/** The folder in which an agent worked last. */
export async function recentFolder(
  provider: ConversationAgent,
  places: AgentPlaces,
): Promise<FolderOffer | undefined> {
  const home = await realHome(places);
  for await (const candidate of recentCandidates(provider, places)) {
    const real = await realOf(candidate);
    if (real && isOwnFolder(real, home) && (await isFolder(real))) return offerOf(real);
  }
  return undefined;
}

async function* recentCandidates(provider: ConversationAgent, { claude, codex, acpFolders }: AgentPlaces) {
  if (isAcpProvider(provider)) {
    yield* new Set(await acpFolders?.(provider).catch(() => []));
    return;
  }
  const logs = provider === 'claude' ? await claudeRecords(claude) : await codexRecords(codex, LOOKED_AT);
  for (const log of logs.slice(0, LOOKED_AT)) yield await folderIn(log);
}

/** The folders in which Claude and Codex work most. */
export async function usualFolders(places: AgentPlaces): Promise<FolderOffer[]> {
  const [claude, codex, home] = await Promise.all([
    claudeRecords(places.claude),
    codexRecords(places.codex, COUNTED),
    realHome(places),
  ]);
  const counts = new Map<string, number>();
  for (const log of [...claude.slice(0, COUNTED), ...codex]) {
    const real = await realOf(await folderIn(log));
    const folder = real && (await mainFolder(real));
    if (folder && isOwnFolder(folder, home)) counts.set(folder, (counts.get(folder) ?? 0) + 1);
  }
  const offers: FolderOffer[] = [];
  for (const [folder] of [...counts].sort(([, one], [, other]) => other - one)) {
    if (offers.length < MAX_USUAL && (await isFolder(folder))) offers.push(offerOf(folder));
  }
  return offers;
}

function isOwnFolder(path: string, home: string): boolean {
  const below = relative(home, path);
  if (below === '' || isAbsolute(below)) return false;
  // Also what lies outside, whose way from the home folder begins with "..".
  return !below.split(sep).some((part) => part.startsWith('.') || NOT_PROJECTS.includes(part));
}

/** Work in a worktree counts for its repository. */
async function mainFolder(folder: string): Promise<string | undefined> {
  const pointer = await readFile(join(folder, '.git'), 'utf8').catch(() => '');
  const main = /^gitdir:[ \t]*(\S.*)[\\/]\.git[\\/]worktrees[\\/]/m.exec(pointer)?.[1];
  return main && isAbsolute(main) ? realOf(normalize(main)) : folder;
}

async function realHome({ home }: AgentPlaces): Promise<string> {
  return (await realOf(home)) ?? home;
}

async function realOf(path: string | undefined): Promise<string | undefined> {
  return path !== undefined && isAbsolute(path) ? realpath(path).catch(() => undefined) : undefined;
}

function offerOf(path: string): FolderOffer {
  return { path, label: basename(path) };
}
