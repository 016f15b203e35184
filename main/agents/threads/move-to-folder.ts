import { t } from '../../../catalogs/app-language.ts';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { StaleSessionError } from '../../account/sign-in/sign-in-errors.ts';
import type { Library } from '../../library/library.ts';
import type { AgentsStatus } from '../computer/agents-status.ts';

export interface MoveDeps {
  api: Pick<QuarroApi, 'moveAgentConversation' | 'getSession'>;
  library: Pick<Library, 'add'>;
  status: () => Pick<AgentsStatus, 'devices'>;
  /** The application's, which may be another than the interface language. */
  locale: () => string;
  generation: () => number;
}

/** Has a conversation go on in another shared folder, and answers its id there. */
export async function moveToFolder(deps: MoveDeps, sessionId: string, workspaceId: string): Promise<string> {
  const { api, library, status, locale, generation } = deps;
  const begun = generation();
  const folder = status()
    .devices.flatMap(({ workspaces = [] }) => workspaces)
    .find(({ id }) => id === workspaceId);
  const moved = await api.moveAgentConversation(sessionId, {
    workspaceId,
    // A second click repeats the message of the first.
    clientMessageId: `move:${sessionId}:${workspaceId}`,
    text: t('agent.folder.continue', { folder: folder?.label ?? '' }),
    deviceLocale: locale(),
  });
  if (generation() !== begun) throw new StaleSessionError();
  const session = await api.getSession(moved.sessionId);
  if (generation() !== begun) throw new StaleSessionError();
  await library.add(session);
  return moved.sessionId;
}
