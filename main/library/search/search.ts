/**
 * Searches what this computer holds and fetches nothing for it. Only the newest hits are wanted, so sessions are
 * looked at from the newest back until there are enough: a common word reads a handful of logs, not thousands.
 */

import { t } from '../../../catalogs/app-language.ts';
import { CHAT_DESCRIPTION } from '../../account/back-end/sessions.ts';
import { filledText, spokenText, textOf } from '../../base/values/stored-values.ts';
import { type SessionRecord, sessionTitle } from '../../conversation/events/session-record.ts';
import { agentOf } from '../../conversation/threads/agent-info.ts';
import { providerName } from '../../conversation/threads/agent-providers.ts';
import { plainText } from '../../conversation/threads/preview-line.ts';
import { meetingDescription } from '../../live/session/meeting-title.ts';
import { isAutomationChat, isNorivaChat } from '../chats/chat-kinds.ts';
import { agentSessions } from '../conversations/agent-sessions.ts';
import { storedLog } from '../events/event-log.ts';
import { ownedVisibleFiles } from '../files/file-reads.ts';
import { shownText } from '../files/session-files.ts';
import { serve } from '../mirror/list-sync.ts';
import { newestFirst } from '../mirror/newest-first.ts';
import { assertCurrent, type LibraryScope, letOthersWork } from '../mirror/scope.ts';
import { isNoteFile, shownName } from '../records/mapping/map-file.ts';
import type { SearchHit } from '../records/search-hit.ts';
import { turnText } from '../transcript/event-facts.ts';
import { comparable, contains, lineWith, snippetOf } from './snippet.ts';

const SEARCH_LIMIT = 20;
const SESSIONS_AT_A_TIME = 500;

/** Every chat is described as "Noriva AI", and every meeting alike: whoever looks for "AI" doesn't mean them all. */
const OWN_DESCRIPTIONS = new Set<unknown>([CHAT_DESCRIPTION, ...['darwin', 'win32'].map(meetingDescription)]);

/** The first line of a session's notes or transcript that holds a word. */
type BodyLine = (sessionId: string, word: string) => Promise<string | undefined>;

export async function search(scope: LibraryScope, query: string): Promise<SearchHit[]> {
  await Promise.all([serve(scope, 'sessions'), serve(scope, 'files'), scope.fileTexts.load()]);
  const words = comparable(query).split(/\s+/).filter(Boolean);
  const hits = [
    ...(await sessionHits(scope, words)),
    ...conversationHits(scope, words),
    ...(await fileHits(scope, words)),
  ];
  return newestFirst(hits, ({ createdAt }) => createdAt).slice(0, SEARCH_LIMIT);
}

async function sessionHits(scope: LibraryScope, words: readonly string[]): Promise<SearchHit[]> {
  await letOthersWork(scope);
  const searched = [...scope.sessions.items().values()].filter(
    (session) => session.sessionType !== 'chat' || isNorivaChat(session) || isAutomationChat(session),
  );
  const bodyLine = createBodySearch(scope);
  const hits: SearchHit[] = [];
  for (const [at, session] of newestFirst(searched, ({ createTime }) => createTime).entries()) {
    if (at % SESSIONS_AT_A_TIME === 0) await letOthersWork(scope);
    const hit = await sessionHit(session, words, bodyLine);
    if (hit && hits.push(hit) === SEARCH_LIMIT) break;
  }
  return hits;
}

async function sessionHit(
  session: SessionRecord,
  words: readonly string[],
  bodyLine: BodyLine,
): Promise<SearchHit | undefined> {
  const { id, createTime = '' } = session;
  const description = filledText(session.description);
  const summary = spokenText(session.state?.sessionSummary);
  const isMeant = !OWN_DESCRIPTIONS.has(description) || words.includes('noriva');
  const ownText = comparable([session.title, isMeant ? description : '', summary].join('\n'));
  let snippet: string | undefined;
  for (const word of words.filter((each) => !ownText.includes(each))) {
    const line = await bodyLine(id, word);
    if (line === undefined) return undefined;
    const plain = plainText(line);
    // The word may stand in the address of a link alone.
    snippet ??= snippetOf(contains(plain, word) ? plain : line, word);
  }
  return {
    id,
    kind: session.sessionType === 'chat' ? 'chat' : 'session',
    targetId: id,
    title: sessionTitle(session),
    snippet: snippet ?? snippetOf(plainText(summary ?? description ?? ''), words[0]),
    createdAt: createTime,
  };
}

/** The store says in which logs a word stands anywhere, ids and all. Only those are read. */
function createBodySearch(scope: LibraryScope): BodyLine {
  const notes = noteTexts(scope);
  const logsWith = new Map<string, Set<string>>();

  return async (sessionId, word) => {
    for (const note of notes.get(sessionId) ?? []) {
      const line = lineWith(note, word);
      if (line !== undefined) return line;
      await letOthersWork(scope);
    }
    const logs = logsWith.get(word) ?? (await scope.store.sessionsWithEventsHolding(word));
    assertCurrent(scope);
    logsWith.set(word, logs);
    if (!logs.has(sessionId)) return undefined;
    await letOthersWork(scope);
    const event = storedLog(scope, sessionId).find((each) => contains(turnText(each), word));
    return event && turnText(event);
  };
}

function noteTexts(scope: LibraryScope): Map<unknown, string[]> {
  const texts = new Map<unknown, string[]>();
  for (const fileId of scope.fileTexts.all().keys()) {
    const file = scope.files.get(fileId);
    if (!file || !isNoteFile(file)) continue;
    texts.set(file.sessionId, [...(texts.get(file.sessionId) ?? []), shownText(scope, file).text ?? '']);
  }
  return texts;
}

function conversationHits(scope: LibraryScope, words: readonly string[]): SearchHit[] {
  return agentSessions(scope).flatMap((session) => {
    const { id, updateTime: createdAt = '' } = session;
    const title = sessionTitle(session);
    const snippet = providerName(agentOf(session)?.provider ?? 'tovra');
    const isHit = words.every((word) => contains(title, word) || contains(snippet, word));
    return isHit ? { id, kind: 'conversation', targetId: id, title, snippet, createdAt } : [];
  });
}

async function fileHits(scope: LibraryScope, words: readonly string[]): Promise<SearchHit[]> {
  await letOthersWork(scope);
  const owned = await ownedVisibleFiles(scope);
  const named = owned.filter((file) => words.every((word) => contains(shownName(file), word)));
  await letOthersWork(scope);
  return newestFirst(named, ({ createTime }) => createTime)
    .slice(0, SEARCH_LIMIT)
    .map((file) => ({
      id: file.id,
      kind: 'file',
      targetId: file.id,
      title: shownName(file) ?? t('ui.untitled'),
      snippet: '',
      createdAt: textOf(file.createTime) ?? '',
    }));
}
