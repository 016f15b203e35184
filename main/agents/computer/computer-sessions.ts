/** The sessions that agents keep on a computer, also those begun outside the application, and their way into it. */
import { t } from '../../../catalogs/app-language.ts';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { StaleSessionError } from '../../account/sign-in/sign-in-errors.ts';
import { numberOf, present, readAll, recordOf, textOf } from '../../base/values/stored-values.ts';
import { firstCodePoints } from '../../base/values/text.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import { isConversationAgent } from '../../conversation/threads/agent-providers.ts';
import { failedTo } from '../agents-error.ts';
import type { DesktopCore } from '../daemon/desktop-core.ts';
import type { ComputerSession, OpenedSession } from './computer-session.ts';

/**
 * The same limit goes to the daemon and to the back end, so a list has the same bound whichever
 * answers.
 */
const LISTED = 30;
/**
 * Counted in code points, so that a cut never splits a surrogate pair.
 */
const MAX_TITLE = 100;

export interface ComputerSessionsDeps {
  api: Pick<QuarroApi, 'listComputerSessions' | 'createAgentConversation' | 'getSession'>;
  library: { add: (session: SessionRecord) => unknown };
  core: Pick<DesktopCore, 'ask'>;
  thisComputer: () => string | undefined;
  generation: () => number;
}

export interface ComputerSessions {
  list: (deviceId: string) => Promise<ComputerSession[]>;
  /** Makes it a conversation of the account, or finds the one that it already is. */
  open: (session: OpenedSession) => Promise<{ sessionId: string }>;
}

export function createComputerSessions({
  api,
  library,
  core,
  thisComputer,
  generation,
}: ComputerSessionsDeps): ComputerSessions {
  // A refusal, a rejection and a result without `sessions` all come out as undefined, which `list`
  // takes as the sign to ask the back end.
  async function listHere(): Promise<unknown> {
    const answer = await core.ask({ op: 'sessions.list', limit: LISTED }).catch(() => undefined);
    return answer?.ok ? recordOf(answer.result).sessions : undefined;
  }

  return {
    async list(deviceId) {
      const here = deviceId === thisComputer() ? await listHere() : undefined;
      // Only a missing answer falls through. An empty list from the daemon is an answer and stays
      // empty. For another computer the daemon isn't asked at all.
      const rows = here ?? (await api.listComputerSessions(deviceId, LISTED)).sessions;
      return readAll(rows, (row) => sessionOf(row, deviceId));
    },

    // Creates the conversation, reads it back in full and only then adds it to the library, so a
    // failure at either call leaves the library as it was.
    async open({ provider, deviceId, workspaceId, threadId, startedAt, parentThreadId, ...session }) {
      const begun = generation();
      // Trimmed after the cut, which may itself end on a space. A title of nothing but blanks is
      // sent as none.
      const title = firstCodePoints(session.title, MAX_TITLE).trim() || undefined;
      try {
        const { sessionId } = await api.createAgentConversation(
          present({
            provider,
            deviceId,
            workspaceId,
            providerThreadId: threadId,
            title,
            startedAt,
            parentThreadId,
          }),
        );
        const opened = await api.getSession(sessionId);
        // The account may have changed during the two calls, and the session would land in the
        // next one's library. No await stands between this check and the call of `add`, so the
        // answer still holds there.
        if (generation() !== begun) throw new StaleSessionError();
        await library.add(opened);
        return { sessionId };
      } catch (cause) {
        // The stale sign-in arrives here as well, so callers meet one kind of failure with one
        // message.
        throw failedTo('open a computer session', cause, t('errors.open-failed'));
      }
    },
  };
}

/** A row keeps the fields that aren't known here. One that couldn't be opened is left out. */
function sessionOf(value: unknown, deviceId: string): ComputerSession | undefined {
  const row = recordOf(value);
  const { provider, threadId, workspaceId } = row;
  // Provider, thread and folder are what `open` must pass on, so a row without a proper one of
  // each is of no use.
  if (!isConversationAgent(provider) || typeof threadId !== 'string') return undefined;
  if (typeof workspaceId !== 'string') return undefined;
  // With no time given this is 0, and `startedAt` falls back to it: a row with only a `lastActive`
  // of 7 also starts at 7.
  const lastActive = numberOf(row.lastActive) ?? 0;
  // The row is spread first so that the checked values replace its own, including any `deviceId`
  // that it carries.
  return present<ComputerSession>({
    ...row,
    deviceId,
    provider,
    threadId,
    workspaceId,
    title: textOf(row.title) ?? '',
    folder: textOf(row.folder) ?? '',
    lastActive,
    busy: row.busy === true,
    startedAt: numberOf(row.startedAt) ?? lastActive,
    parentThreadId: textOf(row.parentThreadId),
  });
}
