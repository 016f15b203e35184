/** The agents that the user paused on this computer. */
import { join } from 'node:path';
import { listOf } from '../../base/values/stored-values.ts';
import { type ConversationAgent, isConversationAgent } from '../../conversation/threads/agent-providers.ts';
import { withFileLock } from './file-lock.ts';
import { readStateFile, writeStateFile } from './state-folder.ts';

const pausedFile = (stateDir: string) => join(stateDir, 'paused.json');

export async function readPaused(stateDir: string): Promise<Set<ConversationAgent>> {
  return new Set(listOf(await readStateFile(pausedFile(stateDir))).filter(isConversationAgent));
}

export function writePaused(stateDir: string, provider: ConversationAgent, paused: boolean): Promise<void> {
  return withFileLock(pausedFile(stateDir), async () => {
    const providers = await readPaused(stateDir);
    if (paused) providers.add(provider);
    else providers.delete(provider);
    await writeStateFile(pausedFile(stateDir), `${JSON.stringify([...providers])}\n`);
  });
}
