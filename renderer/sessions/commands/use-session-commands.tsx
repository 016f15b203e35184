/** Everything that can be done with one session or with several, from wherever they are shown. */
import { type ReactNode, useState } from 'react';
import type { LibrarySession } from '../../../main/library/records/library-session.ts';
import type { TagChange } from '../../../main/library/records/tags.ts';
import type { Anchor } from '../../../main/shell/windows/window-records.ts';
import { useItemRecipients } from '../../composer/recipients/use-item-recipients.ts';
import { useApi } from '../../kit/api.tsx';
import { writeClip } from '../../kit/clips/clip.ts';
import { notesClipOf } from '../../kit/clips/notes-clip.ts';
import { summaryText } from '../../kit/clips/session-export.ts';
import { transcriptClipOf } from '../../kit/clips/transcript-clip.ts';
import { useTellLate } from '../../kit/data/late-failures.ts';
import { useProductReporter } from '../../kit/data/product-reporter.ts';
import { PageNotice } from '../../kit/feedback/page-notice.tsx';
import { usePageNotice } from '../../kit/page/page-notice.ts';
import { copyLinkNotice } from '../../kit/sessions/copy-session-link.ts';
import { useContextLayer } from '../../kit/status/context-layer.ts';
import { tagVocabulary } from '../../kit/tags/tags.ts';
import { useRecentThreads } from '../../kit/threads/recent-threads.ts';
import { t } from '../../kit/translator.ts';
import type { SessionOpeners } from '../detail/session-openers.ts';
import { type ShareLinkControls, useSessionShareEnabled } from '../sharing/use-share-link.ts';
import { type KnownSession, readSession } from './known-session.ts';
import { deleteSessions, pinSessions, tagSessions } from './session-batches.ts';
import { exportSession, exportSessions } from './session-exports.ts';
import { type SessionFacts, sessionTarget } from './session-facts.ts';
import {
  type CopyKind,
  chooseSession,
  type ExportKind,
  type MenuGroup,
  type SessionMenuContext,
  sessionMenu,
} from './session-menu.ts';
import { type SessionSheet, SessionSheets } from './session-sheets.tsx';

interface SessionCommandsOptions extends SessionOpeners {
  /** The whole list, once it is read: the menu offers its tags. */
  all: readonly LibrarySession[] | undefined;
  /** The meeting under way, once it has a session. */
  liveMeeting?: { meetingId: string; sessionId: string };
}

interface MenuRequest extends KnownSession {
  groups?: readonly MenuGroup[];
  /** At the pointer without one. */
  at?: Anchor;
  /** False where the page has a button for it. */
  canAsk?: boolean;
  /**
   * Its presence alone turns the menu's copy item into the one that opens these controls.
   */
  share?: ShareLinkControls;
  /** The speaker whose lines alone are shown. */
  only?: number;
}

/**
 * One set of commands for menus, keys and buttons. The owner has to render ui, or neither notices
 * nor sheets appear, and renaming, new tags and deleting wait for an answer in a sheet.
 */
export interface SessionCommands {
  show: (sessions: readonly LibrarySession[], facts: SessionFacts, request?: MenuRequest) => void;
  askDelete: (ids: readonly string[]) => void;
  tag: (ids: readonly string[], change: 'new' | TagChange) => void;
  pin: (ids: readonly string[], pinned: boolean) => void;
  copy: (session: LibrarySession, kind: CopyKind, known?: KnownSession & { only?: number }) => void;
  /** As an alert. */
  say: (text: string) => void;
  /** The notice and the sheet that is open, for the end of the page. */
  ui: ReactNode;
}

/**
 * A calm notice confirms something and is shown without a way to close it. One that isn't calm
 * reports a problem and can be closed.
 */
interface Notice {
  text: string;
  calm: boolean;
}

const isCalm = ({ calm }: Notice) => calm;

export function useSessionCommands(options: SessionCommandsOptions): SessionCommands {
  // Until the list is read it counts as empty, so the menu can already open, with no tags taken
  // from it.
  const { all = [], onAsk, onSendTo, onHandTo, onOpenElsewhere, onDeleted, liveMeeting } = options;
  const api = useApi();
  const { library } = api;
  const layer = useContextLayer();
  const report = useProductReporter();
  const canShareLink = useSessionShareEnabled();
  const agents = useItemRecipients();
  // Recent threads are asked for only where the page can send to them, which takes onSendTo.
  const recentThreads = useRecentThreads(undefined, { enabled: onSendTo !== undefined });
  const [notice, setNotice] = usePageNotice<Notice>(isCalm);
  const tellLate = useTellLate();
  const [sheet, setSheet] = useState<SessionSheet>();

  function say(text: string) {
    setNotice({ text, calm: false });
    tellLate(text);
  }
  const confirm = (text: string) => setNotice({ text, calm: true });

  /** Runs a command, which takes the last one's notice away. */
  async function attempt<Result>(work: () => Promise<Result>, failure: string): Promise<Result | undefined> {
    setNotice();
    try {
      // The await is needed: returning the bare promise would leave the try block before it
      // settles, and a rejection would get past the catch.
      return await work();
    } catch {
      // The cause is dropped and the command's own text is shown. Callers see undefined, so work
      // whose success has to be told from failure must return something else.
      say(failure);
      return undefined;
    }
  }

  async function tag(ids: readonly string[], change: 'new' | TagChange) {
    // Nothing is tagged yet. When the sheet gives a name, this function is called again with that
    // name as the one tag to add.
    if (change === 'new') return setSheet({ kind: 'new-tag', ids });
    const full = await attempt(() => tagSessions(library, ids, change), t('sessions.tags-failed'));
    // Zero and the undefined of a failed attempt are both passed over, so the failure notice isn't
    // replaced.
    if (full) say(t('sessions.tags-full', { count: full }));
  }

  const pin = (ids: readonly string[], pinned: boolean) =>
    attempt(() => pinSessions(library, ids, pinned), t('sessions.pin-failed'));

  const rename = ({ id }: LibrarySession, title: string) =>
    attempt(() => library.renameSession(id, title), t('session-actions.rename-failed'));

  function askDelete(ids: readonly string[]) {
    // Worked out when the sheet opens, and it only chooses the words. Whether the meeting is ended
    // is decided in remove, by what was really deleted.
    const endsMeeting = liveMeeting !== undefined && ids.includes(liveMeeting.sessionId);
    // An empty list opens no sheet. That also keeps it from remove, where 0 failed of 0 would read
    // as a complete failure.
    if (ids.length > 0) setSheet({ kind: 'delete', ids, endsMeeting });
  }

  // Doesn't go through attempt, because a deletion can succeed in part. With three ids and one
  // failure, the two that are gone are passed on and the notice speaks of 1 out of 3; with three
  // failures it says that deleting failed.
  async function remove(ids: readonly string[]) {
    setNotice();
    const { gone, failed } = await deleteSessions(library, ids);
    // Told before any failure is reported, so the page can let go of the deleted sessions even
    // when others are still there.
    if (gone.length > 0) onDeleted?.(gone);
    // The meeting is ended only once its session is gone. If the deletion of that session failed,
    // the meeting goes on. An error from ending it is swallowed and gets no notice.
    if (liveMeeting && gone.includes(liveMeeting.sessionId)) {
      api.liveMeeting.end(liveMeeting.meetingId).catch(() => {});
    }
    if (failed === ids.length) say(t('sessions.delete-failed'));
    else if (failed > 0) {
      say(t('sessions.delete-partial', { failed, sessions: t('sessions.count', { count: ids.length }) }));
    }
  }

  async function copy(session: LibrarySession, kind: CopyKind, known: KnownSession & { only?: number } = {}) {
    // Started once and not awaited: both branches chain on this promise and hand the clipboard
    // writer a clip that is still being made. What the page already knows is passed along for the
    // reading.
    const reading = readSession(api, session.id, layer, known);
    if (kind === 'notes') {
      const isCopied = await attempt(async () => {
        await writeClip(reading.then(({ detail, names }) => notesClipOf(api, detail, names)));
        // Marks success, since attempt answers undefined after a failure.
        return true;
      }, t('session-actions.copy-notes-failed'));
      if (isCopied) confirm(t('session-actions.notes-copied'));
      return;
    }
    const copied = await attempt(async () => {
      // Here known.only is the number of a speaker, while the only of the finished clip is the
      // name put in the notice. Without it the notice speaks of the whole transcript.
      const clip = reading.then(({ detail, names }) => transcriptClipOf(api, detail, names, known.only));
      await writeClip(clip);
      return clip;
    }, t('session-actions.copy-transcript-failed'));
    if (copied?.only !== undefined) confirm(t('session-actions.lines-copied', { name: copied.only }));
    else if (copied) confirm(t('session-actions.transcript-copied'));
  }

  async function exportAs(sessions: readonly LibrarySession[], kind: ExportKind, known: KnownSession) {
    // Runs once for each session reported as saved, so a cancelled save dialog sends no event.
    const exported = (session_id: string) =>
      report({
        event: 'recording.exported',
        properties: { session_id, kind, completion_stage: 'completed' },
      });
    const exporting = { api, layer, exported };
    const [session, ...others] = sessions;
    // One session gets the failure text of its kind and can use what the page has already read.
    // For several, known is left out, because it describes a single session.
    if (session && others.length === 0) {
      const failure = t(`session-actions.export-${kind}-failed`);
      await attempt(() => exportSession(exporting, session, kind, known), failure);
      return;
    }
    const said = await attempt(
      () => exportSessions(exporting, sessions, kind),
      t('session-actions.export-failed'),
    );
    // A text here means that the export ran but left something out, for example two sessions
    // without audio. It is undefined when there is nothing to add or when attempt has already
    // shown the failure.
    if (said) say(said);
  }

  async function shareAsTask(session: LibrarySession, known: KnownSession) {
    setNotice();
    // A failure in reading or in making the summary gives an empty text, so the sheet still opens
    // and the task can be shared without it.
    const summary = await readSession(api, session.id, layer, known)
      .then(({ detail, names }) => summaryText(api, detail, names))
      .catch(() => '');
    setSheet({ kind: 'share', session, summary });
  }

  async function copyLink({ id }: LibrarySession) {
    setNotice();
    // The helper answers with the text for both outcomes, so no failure text is needed here; an
    // error just makes the notice one that stays to be closed.
    const { text, error } = await copyLinkNotice(api, id);
    setNotice({ text, calm: !error });
  }

  function contextOf(
    sessions: readonly LibrarySession[],
    facts: SessionFacts,
    { detail, canAsk = true, share }: MenuRequest,
  ): SessionMenuContext {
    const [session, ...others] = sessions;
    // Either the list's own flag or notes in the detail that was read will do, so a page that
    // already shows notes can offer the link before the list has caught up. The value may be
    // undefined, which is why it is compared with true below.
    const isReady = session?.notesReady || (detail !== undefined && detail.notes.length > 0);
    return {
      sessions,
      vocabulary: tagVocabulary(all),
      facts,
      copyKey: detail !== undefined,
      canOpenElsewhere: onOpenElsewhere !== undefined,
      canAsk: canAsk && (onAsk !== undefined || onSendTo !== undefined),
      handTo: onSendTo || onHandTo ? agents : [],
      recentThreads: recentThreads(),
      shareAsTask: layer.phase4,
      ...(canShareLink &&
        others.length === 0 && { copyLink: { ready: isReady === true, options: share !== undefined } }),
    };
  }

  // Builds the menu, waits for the user and then runs the choice. The context is made once and
  // used for both halves, and the actions are bound to the sessions that were given at the start,
  // whatever is selected by the time the menu closes.
  async function show(
    sessions: readonly LibrarySession[],
    facts: SessionFacts,
    request: MenuRequest = {},
  ): Promise<void> {
    const [session] = sessions;
    // Without a session there is nothing to show, and the actions below can rely on a first one.
    if (!session) return;
    const context = contextOf(sessions, facts, request);
    const ids = sessions.map(({ id }) => id);
    // A menu that couldn't be shown is treated like one that was closed without a choice: nothing
    // runs and nothing is said.
    const chosen = await api.window
      .showMenu(sessionMenu(context, request.groups), request.at)
      .catch(() => undefined);
    if (!chosen) return;
    chooseSession(chosen, context, {
      // Uses the first session, which is the whole list here, as the menu offers opening for a
      // single session only.
      open: (how) => onOpenElsewhere?.({ section: 'sessions', selectedId: session.id }, how),
      transcribe: () =>
        attempt(() => library.transcribeSession(session.id), t('session-actions.transcribe-failed')),
      // With onSendTo all the sessions go along in one call. Without it the choice falls to onAsk
      // or onHandTo by its kind, and these take just the first session.
      sendTo(pick) {
        if (onSendTo) onSendTo(sessions.map(sessionTarget), pick);
        else if (pick.kind === 'noriva') onAsk?.(sessionTarget(session));
        else if (pick.kind === 'agent') onHandTo?.(pick.provider, sessionTarget(session));
      },
      tag: (change) => tag(ids, change),
      pin: (pinned) => pin(ids, pinned),
      // The request doubles as what is known of the session, so a page that shows one speaker's
      // lines gets just those lines copied.
      copy: (kind) => copy(session, kind, request),
      copyLink: () => copyLink(session),
      shareLink: () => request.share?.show(),
      export: (kind) => exportAs(sessions, kind, request),
      shareAsTask: () => shareAsTask(session, request),
      // Only opens the sheet; the renaming starts when the sheet is saved.
      rename: () => setSheet({ kind: 'rename', session }),
      delete: () => askDelete(ids),
    });
  }

  // Notice and sheet are independent, so an alert can stand on the page while a sheet is open. The
  // sheet's answers lead back to the functions above, with the ids that were stored when it
  // opened.
  const ui = (
    <>
      {notice && <PageNotice onClose={notice.calm ? undefined : () => setNotice()}>{notice.text}</PageNotice>}
      {sheet && (
        <SessionSheets
          sheet={sheet}
          onClose={() => setSheet(undefined)}
          onRename={rename}
          onAddTag={(ids, name) => tag(ids, { add: [name], remove: [] })}
          onDelete={remove}
        />
      )}
    </>
  );
  return { show, askDelete, tag, pin, copy, say, ui };
}
