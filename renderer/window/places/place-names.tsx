/** What the places of a window are called: in tabs, in heads, and on the way back to them. */
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import { useApi } from '../../kit/api.tsx';
import { useRecordings } from '../../kit/data/library-lists.ts';
import { useAsync } from '../../kit/data/use-cached.ts';
import { todoNow } from '../../kit/todos/window-todos.ts';
import { t } from '../../kit/translator.ts';
import { type BesideTarget, changesOf, threadOf, topicOf } from '../navigation/beside-target.ts';
import { type ShellView, viewOfBeside } from '../navigation/shell-view.ts';
import type { WindowLists } from '../state/use-window-lists.ts';

/**
 * The name of a page, or undefined when none is known, so that each caller picks its own fallback:
 * edgeOf takes the general word for going back. A detail decides before the section, and its
 * missing name does not fall back to the section's.
 */
export function placeName(view: ShellView, lists: WindowLists): string | undefined {
  const { section, detail } = view;
  if (detail) return detailName(detail);
  switch (section) {
    case 'noriva':
      return chatName(view, lists);
    case 'todos':
      // The selected to-do gives its title; if none is found, the section's name stands in.
      return todoNow(view.selectedId ?? '')?.title ?? t('settings.pane.todos');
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

/**
 * Only to-dos, proposals and sessions have a name here. A file, a run or changes give undefined,
 * and BesideName deals with those before it comes this far.
 */
function detailName(detail: BesideTarget): string | undefined {
  if ('todo' in detail) return detail.todo.title;
  if ('proposal' in detail) {
    const { row, meeting } = detail.proposal;
    // A title on the row itself goes before the one of its meeting.
    return row.inline?.title ?? meeting.title;
  }
  return 'session' in detail ? t('settings.pane.sessions') : undefined;
}

/**
 * A thread that is just starting goes by its provider, as it is named before any list is searched.
 */
function chatName(view: ShellView, { chats, allConversations, mainChat }: WindowLists): string | undefined {
  const { starting, conversationId, topic } = view;
  if (starting) return providerName(starting.provider);
  // The conversation goes before the topic, and the same order decides below which list is
  // searched: all conversations for the first, the chats for the second.
  const id = conversationId ?? topic;
  // The main chat keeps its name both when no id is given and when it is opened by its own id.
  if (!id || id === mainChat?.sessionId) return t('sidebar.main-chat');
  if (conversationId) return allConversations.find(({ sessionId }) => sessionId === id)?.title;
  return chats.find((chat) => chat.id === id)?.title;
}

interface BesideNameProps {
  target: BesideTarget;
  view: ShellView;
  lists: WindowLists;
}

/** The title of what is open beside a page. */
export function BesideName({ target, view, lists }: BesideNameProps) {
  // Sessions and files need data from hooks, which may not be called behind a condition, so each
  // has its own component.
  if ('session' in target) return <SessionName id={target.session} />;
  if ('file' in target) return <FileName id={target.file} />;
  if ('run' in target) return <Name>{target.run.title}</Name>;
  const changes = changesOf(target);
  if (changes) return <Name>{changes.tab === 'files' ? t('agent.files') : t('agent.changes')}</Name>;
  const known = placeName(viewOfBeside(target, view), lists);
  const about = topicOf(target)?.about ?? threadOf(target)?.about;
  // An empty title counts as missing here, which ?? would let through. A chat titled '' that is
  // about 'Budget' is shown as 'Budget', and with neither the general word is used.
  return <Name>{known || about?.title || t('agent.conversation')}</Name>;
}

function SessionName({ id }: { id: string }) {
  const { data } = useRecordings();
  // The general word stands in until the recordings are loaded, and also when none has this id.
  return <Name>{data?.find((session) => session.id === id)?.title || t('sessions.session')}</Name>;
}

function FileName({ id }: { id: string }) {
  const { library } = useApi();
  // The id is part of the key, so the results for two files are kept apart.
  const { data } = useAsync(() => library.getFile(id), `file:${id}`, ['files']);
  return <Name>{data?.file.name || t('files.title')}</Name>;
}

/** A name that may be cut where it stands, so the whole of it is its hint. */
function Name({ children }: { children: string }) {
  return <span title={children}>{children}</span>;
}
