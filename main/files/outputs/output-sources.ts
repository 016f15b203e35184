/**
 * Where an output is read from. The shared folder holds only the newest version of each path, and only on the
 * computer that ran the agent: everything else comes from the copy that the back end keeps.
 */
import type { AgentOutput } from '../../conversation/files/agent-output.ts';
import { isEarlierVersion } from '../../conversation/files/conversation-files.ts';
import type { FileReference } from '../../conversation/message/handed-context.ts';
import type { FileCache } from '../cache/file-cache.ts';
import { notInConversation } from './output-error.ts';
import { type RealFile, realFile } from './real-file.ts';

export interface OutputConversation {
  workspaceId?: string;
  /** The newest turn's first. */
  outputs: readonly AgentOutput[];
  attachments: readonly FileReference[];
}

export type OutputSource =
  | { from: 'folder'; output: AgentOutput; root: string; file: RealFile }
  /** `gone`: it should be in the folder, and isn't. */
  | { from: 'stored'; output: AgentOutput; gone: boolean };

export interface OutputSourcesDeps {
  conversation: (sessionId: string) => Promise<OutputConversation | undefined>;
  folders: () => Promise<readonly { path: string }[]>;
  idOf: (folder: string) => string | undefined;
  copies: Pick<FileCache, 'ensure' | 'lookup'>;
}

export type OutputSources = ReturnType<typeof createOutputSources>;

export function createOutputSources({ conversation, folders, idOf, copies }: OutputSourcesDeps) {
  let lastRead = new Map<string, { number: number; outputs: readonly AgentOutput[] }>();
  let reads = 0;

  /** Reads overlap, and the one that began last knows best. */
  async function conversationOf(sessionId: string): Promise<OutputConversation | undefined> {
    reads += 1;
    // Taken now: an answer for an account that has left meanwhile is noted where nobody looks any more.
    const [number, noted] = [reads, lastRead];
    const read = await conversation(sessionId);
    if (!read) return undefined;
    const newer = noted.get(sessionId);
    if (newer && newer.number > number) return { ...read, outputs: newer.outputs };
    noted.set(sessionId, { number, outputs: read.outputs });
    return read;
  }

  async function folderOf(read: OutputConversation | undefined): Promise<string | undefined> {
    if (!read?.workspaceId) return undefined;
    return (await folders()).find(({ path }) => idOf(path) === read.workspaceId)?.path;
  }

  const recorded = (sessionId: string) => lastRead.get(sessionId)?.outputs ?? [];

  async function sourceFor(sessionId: string, output: AgentOutput, root?: string): Promise<OutputSource> {
    const file = root === undefined ? undefined : await realFile(root, output.path);
    if (root === undefined || isEarlierVersion(recorded(sessionId), output)) {
      return { from: 'stored', output, gone: false };
    }
    return file ? { from: 'folder', output, root, file } : { from: 'stored', output, gone: true };
  }

  async function resolve(sessionId: string, outputId: string): Promise<OutputSource> {
    const read = await conversationOf(sessionId);
    return sourceFor(sessionId, outputIn(read, outputId), await folderOf(read));
  }

  /** A path to read it from, which may take a download. */
  async function bytesOf(source: OutputSource): Promise<string> {
    if (source.from === 'folder') return source.file.real;
    const { id, name, mime: mimeType, bytes: size, sha256: updatedAt } = source.output;
    return (await copies.ensure({ id, name, mimeType, size, updatedAt })).path;
  }

  function forget(): void {
    lastRead = new Map();
  }

  return { conversationOf, folderOf, recorded, sourceFor, resolve, bytesOf, forget };
}

export function outputIn(read: OutputConversation | undefined, outputId: string): AgentOutput {
  const output = read?.outputs.find(({ id }) => id === outputId);
  if (!output) throw notInConversation();
  return output;
}

export function sizeOf(source: OutputSource): number {
  return source.from === 'folder' ? source.file.size : source.output.bytes;
}
