import { UUID_IN_ANY_CASE } from '../../base/values/ids.ts';
import { filledText, numberOf, present, readAll, recordOf, textOf } from '../../base/values/stored-values.ts';
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import type { ChatArtifact } from '../chat-turn.ts';

/** The files that the product AI made with an event, each once: as last named, where it was first named. */
export function artifactsOf({ partial, author, customMetadata }: SessionEvent): ChatArtifact[] {
  if (partial || author === 'user') return [];
  const named = readAll(customMetadata?.artifacts, readArtifact);
  return [...new Map(named.map((artifact) => [artifact.fileId, artifact])).values()];
}

function readArtifact(value: unknown): ChatArtifact | undefined {
  const entry = recordOf(value);
  const fileId = textOf(entry.fileId);
  const filename = filledText(entry.filename);
  if (!fileId || !UUID_IN_ANY_CASE.test(fileId) || !filename) return undefined;
  return present({ fileId, filename, mimeType: textOf(entry.mimeType), version: numberOf(entry.version) });
}
