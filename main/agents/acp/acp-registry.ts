/** The agents that the user added by their command. The daemon reads the list when it starts. */
import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import { t } from '../../../catalogs/app-language.ts';
import { moveFile } from '../../base/replace-file.ts';
import { jsonOf } from '../../base/values/json.ts';
import { flagOf, isTexts, oneOf, present, readAll, recordOf } from '../../base/values/stored-values.ts';
import { isAcpProvider } from '../../conversation/threads/agent-providers.ts';
import { AgentsError } from '../agents-error.ts';
import type { DesktopCore } from '../daemon/desktop-core.ts';
import { withFileLock } from '../state-folder/file-lock.ts';
import { readableJson, readStateFile, textIfThere, writeStateFile } from '../state-folder/state-folder.ts';
import type { AcpAgent, AcpChange } from './acp-agent.ts';
import { canRun } from './executables.ts';
import type { UserSystem } from './user-path.ts';

const MAX_AGENTS = 10;
const MAX_ARGS = 32;
const MAX_TEXT = 1024;
const LOAD_BOUNDARIES = ['response', 'drain'] as const;

/** The last two are the daemon's, set by hand: the core only keeps them through its own edits. */
interface StoredAcpAgent extends AcpAgent {
  sessionLoadBoundary?: (typeof LOAD_BOUNDARIES)[number];
  sessionNotFoundIsAuthoritative?: true;
}

export type Restartable = Pick<DesktopCore, 'heldElsewhere' | 'restartIfIdle'>;

const acpFile = (stateDir: string) => join(stateDir, 'acp.json');

export async function readAcpAgents(stateDir: string): Promise<AcpAgent[]> {
  return loadAcpAgents(await readStateFile(acpFile(stateDir)));
}

export function addAcpAgent(stateDir: string, given: AcpAgent, system: UserSystem): Promise<AcpAgent[]> {
  return edit(stateDir, async (agents) => {
    const agent = await checked(given, system);
    if (agents.some(({ name }) => name === agent.name)) {
      throw new AgentsError(t('agents.acp.refused.taken', { name: agent.name }));
    }
    if (agents.length >= MAX_AGENTS) throw new AgentsError(t('agents.acp.refused.full', { max: MAX_AGENTS }));
    return [...agents, agent];
  });
}

export function removeAcpAgent(stateDir: string, name: string): Promise<AcpAgent[]> {
  return edit(stateDir, async (agents) => agents.filter((agent) => agent.name !== name));
}

/** A daemon that is busy takes the change at its next start. */
export async function applyAcpChange(agents: AcpAgent[], core: Restartable): Promise<AcpChange> {
  return { agents, restarted: !core.heldElsewhere() && (await core.restartIfIdle()) };
}

function edit(stateDir: string, change: (agents: AcpAgent[]) => Promise<AcpAgent[]>): Promise<AcpAgent[]> {
  const path = acpFile(stateDir);
  return withFileLock(path, async () => {
    const text = await textIfThere(path);
    const stored = text?.trim() ? jsonOf(text) : [];
    const agents = await change(loadAcpAgents(stored));
    // One stray comma in a file that was edited by hand must not cost the person their agents.
    if (!Array.isArray(stored)) await moveFile(path, `${path}.unreadable-${randomBytes(4).toString('hex')}`);
    await writeStateFile(path, readableJson(agents));
    return agents;
  });
}

function loadAcpAgents(stored: unknown): StoredAcpAgent[] {
  return readAll(stored, agentOf).filter(
    (agent, place, all) => all.findIndex(({ name }) => name === agent.name) === place,
  );
}

function agentOf(entry: unknown): StoredAcpAgent | undefined {
  const { name, command, args = [], ...rest } = recordOf(entry);
  const { sessionLoadBoundary: boundary, sessionNotFoundIsAuthoritative: authoritative = false } = rest;
  const sessionLoadBoundary = oneOf(LOAD_BOUNDARIES, boundary);
  if (!isAcpName(name) || typeof command !== 'string' || command === '' || !isTexts(args)) return undefined;
  if (sessionLoadBoundary !== boundary || typeof authoritative !== 'boolean') return undefined;
  const sessionNotFoundIsAuthoritative = flagOf(authoritative);
  return present({ name, command, args, sessionLoadBoundary, sessionNotFoundIsAuthoritative });
}

function isAcpName(name: unknown): name is string {
  return typeof name === 'string' && isAcpProvider(`acp:${name}`);
}

async function checked({ name, command: typed, args }: AcpAgent, system: UserSystem): Promise<AcpAgent> {
  const command = typed.trim();
  if (!isAcpName(name)) throw new AgentsError(t('agents.acp.refused.name'));
  if (command === '' || typed.length > MAX_TEXT) throw new AgentsError(t('agents.acp.refused.no-command'));
  if (args.length > MAX_ARGS || args.some(({ length }) => length > MAX_TEXT)) {
    throw new AgentsError(t('agents.acp.refused.arguments'));
  }
  if ([command, ...args].some((text) => text.includes('\0'))) {
    throw new AgentsError(t('agents.acp.refused.null'));
  }
  if (!(await canRun(command, system)))
    throw new AgentsError(t('agents.acp.refused.not-installed', { command }));
  return { name, command, args };
}
