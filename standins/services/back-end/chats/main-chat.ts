/** Which conversation an account talks to when it names none, and which one its devices show at present. */
import { filledText, numberOf, recordOf } from '../../../../main/base/values/stored-values.ts';
import type { MainChat } from '../../../../main/library/records/main-chat.ts';
import { Refusal } from '../../server/router.ts';
import { changeExtras } from '../account/settings.ts';
import type { Asked, Routes } from '../call.ts';
import { addSession, type StoredSession, sessionOf } from '../sessions/sessions.ts';

/** How long a conversation stays the current one without a sign of it. */
const CURRENT_FOR_MS = 60 * 60 * 1000;

export const mainChatRoutes = {
  'POST /sessions/main-chat': (call) => {
    const { mainChat } = call.account.settings;
    // The settings may still name a conversation that is no longer among the sessions. That counts
    // as having none, and a new one is made.
    const held = mainChat && call.account.sessions.find(({ id }) => id === mainChat.sessionId);
    if (held) return { session: held, mainChat };
    const session = addSession(call, {
      title: 'Noriva AI Chat',
      description: 'Noriva AI',
      sessionType: 'chat',
    });
    return { session, mainChat: pointTo(call, session) };
  },

  'PUT /sessions/main-chat': (call) => {
    // Read before `pointTo` replaces the settings, so that the answer can still tell what was
    // there.
    const previous = call.account.settings.mainChat ?? undefined;
    const { sessionId, ifMainChat } = call.body;
    // With `ifMainChat` the change goes through only if that conversation is still the main one:
    // if "a" is held and the request expects "b", nothing changes. Without it the change is
    // unconditional.
    if (ifMainChat && ifMainChat !== previous?.sessionId) throw new Refusal(409, 'main_chat_changed');
    const session = sessionOf(call, sessionId);
    if (session.sessionType !== 'chat') throw new Refusal(422, 'not_a_chat');
    return { mainChat: pointTo(call, session), previous, changed: previous?.sessionId !== sessionId };
  },

  'PUT /sessions/main-chat/ring-target': (call) => {
    const { kind, sessionId } = recordOf(call.body.activity);
    const held = recordOf(call.account.settings.extras.ringTarget);
    const isOther = recordOf(held.target).sessionId !== sessionId;
    const id = filledText(sessionId);
    // A renewal only prolongs the target that is already held. One for another conversation gets
    // the held target back unchanged, so a late sign from one device can't undo a switch made on
    // another.
    if (!id || (kind === 'renew' && isOther)) return { ringTarget: held };
    const isAgents = Boolean(call.account.sessions.find((session) => session.id === id)?.state.agent);
    // Each accepted request raises the version, from 4 to 5 or from none to 1, and moves the
    // expiry to an hour from now. `setAt` moves only when the conversation is another one.
    const ringTarget = {
      version: (numberOf(held.version) ?? 0) + 1,
      setAt: isOther ? call.stamp() : held.setAt,
      expiresAt: new Date(call.now + CURRENT_FOR_MS).toISOString(),
      target: { sessionId: id, kind: isAgents ? 'agent' : 'chat' },
    };
    changeExtras(call, { ringTarget });
    return { ringTarget };
  },
} satisfies Partial<Routes>;

/**
 * The kind follows from the provider: a session whose agent names none is a plain chat with the
 * provider null. The settings are replaced by a copy, so a reference to the earlier ones keeps its
 * old main chat.
 */
function pointTo({ account, stamp }: Asked, { id, state }: StoredSession): MainChat {
  const provider = filledText(recordOf(state.agent).provider) ?? null;
  const mainChat: MainChat = { sessionId: id, kind: provider ? 'agent' : 'chat', provider };
  account.settings = { ...account.settings, mainChat };
  stamp();
  return mainChat;
}
