/** What the places of a window are called: in tabs, in heads, and on the way back to them. */
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import { useApi } from '../../kit/api.tsx';
import { useAsync } from '../../kit/data/use-cached.ts';
import type { Threads } from '../../kit/threads/use-threads.ts';
import { t } from '../../kit/translator.ts';
import { type BesideTarget, changesOf, threadOf, topicOf } from '../navigation/beside-target.ts';
import { type ShellView, viewOfBeside } from '../navigation/shell-view.ts';

export function placeName(view: ShellView, threads: Threads): string | undefined {
  const { section, detail } = view;
  if (detail) return detailName(detail);
  switch (section) {
    case 'noriva':
      return chatName(view, threads);
    case 'todos':
      return t('settings.pane.todos');
    case 'automations':
      return t('automations.title');
    case 'sessions':
      return t('settings.pane.sessions');
    case 'files':
      return t('settings.pane.files');
    default:
      return undefined;
  }
}

function detailName(detail: BesideTarget): string | undefined {
  if ('todo' in detail) return detail.todo.title;
  if ('proposal' in detail) {
    const { row, meeting } = detail.proposal;
    return row.inline?.title ?? meeting.title;
  }
  return 'session' in detail ? t('settings.pane.sessions') : undefined;
}

function chatName(view: ShellView, { chats, conversations, mainChat }: Threads): string | undefined {
  const { starting, conversationId, topic } = view;
  if (starting) return providerName(starting.provider);
  const id = conversationId ?? topic;
  if (!id || id === mainChat?.sessionId) return t('sidebar.main-chat');
  if (conversationId) return conversations?.find(({ sessionId }) => sessionId === id)?.title;
  return chats?.find((chat) => chat.id === id)?.title;
}

interface BesideNameProps {
  target: BesideTarget;
  view: ShellView;
  threads: Threads;
}

/** The title of what is open beside a page. */
export function BesideName({ target, view, threads }: BesideNameProps) {
  if ('session' in target) return <SessionName id={target.session} />;
  if ('file' in target) return <FileName id={target.file} />;
  if ('run' in target) return <Name>{target.run.title}</Name>;
  const changes = changesOf(target);
  if (changes) return <Name>{changes.tab === 'files' ? t('agent.files') : t('agent.changes')}</Name>;
  const known = placeName(viewOfBeside(target, view), threads);
  const about = topicOf(target)?.about ?? threadOf(target)?.about;
  return <Name>{known || about?.title || t('agent.conversation')}</Name>;
}

function SessionName({ id }: { id: string }) {
  const { library } = useApi();
  const { data } = useAsync(() => library.listSessions('recording'), 'sessions', ['sessions', 'tags']);
  return <Name>{data?.find((session) => session.id === id)?.title || t('sessions.session')}</Name>;
}

function FileName({ id }: { id: string }) {
  const { library } = useApi();
  const { data } = useAsync(() => library.getFile(id), `file:${id}`, ['files']);
  return <Name>{data?.file.name || t('files.title')}</Name>;
}

/** It may be cut where it stands, so the whole of it is its hint. */
function Name({ children }: { children: string }) {
  return <span title={children}>{children}</span>;
}
