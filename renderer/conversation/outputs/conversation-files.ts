import type { AgentOutput } from '../../../main/conversation/files/agent-output.ts';
import { liveOutputs } from '../../../main/conversation/files/conversation-files.ts';
import type { ConversationMessage } from '../../../main/conversation/message-list/conversation-message.ts';

export interface OutputVersion {
  output: AgentOutput;
  /** The time of the turn that made it. */
  at?: string;
}

/** A path that a conversation wrote to. */
export interface ConversationFile {
  path: string;
  /** The newest first. */
  versions: [OutputVersion, ...OutputVersion[]];
  /** Only where it tells files of one name apart. */
  folder?: string;
}

/** The file that was made last comes first. */
export function conversationFiles(messages: readonly ConversationMessage[]): ConversationFile[] {
  const files = new Map<string, ConversationFile>();
  const seen = new Set<string>();
  for (const message of messages.toReversed()) {
    if (!('turn' in message)) continue;
    const { turn } = message;
    for (const output of liveOutputs(turn)) {
      if (seen.has(output.id)) continue;
      seen.add(output.id);
      const version = { output, at: turn.finishedAt ?? turn.startedAt };
      const file = files.get(output.path);
      if (file) file.versions.push(version);
      else files.set(output.path, { path: output.path, versions: [version] });
    }
  }
  return withFolders([...files.values()]);
}

function withFolders(files: ConversationFile[]): ConversationFile[] {
  const nameOf = ({ versions: [newest] }: ConversationFile) => newest.output.name;
  const bearers = new Map<string, number>();
  for (const name of files.map(nameOf)) bearers.set(name, (bearers.get(name) ?? 0) + 1);
  return files.map((file) => {
    const slash = file.path.lastIndexOf('/');
    return bearers.get(nameOf(file)) !== 1 && slash > 0
      ? { ...file, folder: file.path.slice(0, slash + 1) }
      : file;
  });
}
