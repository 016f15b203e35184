/*
 * Passes requests about contacts on to the contacts service once their arguments are checked.
 * People are named by UUID, while contacts and tasks are named by bounded text. Sharing takes the
 * longest path: the draft is rebuilt from its named members, so whatever else the page put in it
 * goes no further.
 */
import { isRecord, present } from '../../base/values/stored-values.ts';
import { type ShareDraft, TASK_ACTIONS } from '../../library/people/contact.ts';
import { PRIORITIES } from '../../library/todos/todo.ts';
import {
  boundedString,
  emailAddress,
  flag,
  oneOf,
  optional,
  record,
  shortText,
  uuid,
} from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import { MAX_ACCOUNT_ID, MAX_NAME, MAX_SHARE_CONTEXT } from '../limits.ts';
import type { IpcInvoke } from '../tables/requests.ts';

type Contacts = typeof IpcInvoke.contacts;

export interface ContactsDeps {
  contacts: ServiceOf<Contacts>;
}

export function contactsHandlers({ contacts }: ContactsDeps): Handlers<Contacts> {
  return {
    list: handle(() => contacts.list()),
    connect: handle((personId, email) => contacts.connect(uuid(personId), emailAddress(email))),
    link: handle((personId, contact) => contacts.link(uuid(personId), contactId(contact))),
    unlink: handle((personId) => contacts.unlink(uuid(personId))),
    answer: handle((contact, given) => {
      // Checked ahead of the contact, so a bad answer is the error reported when both are wrong.
      const accept = flag(given, 'answer');
      return contacts.answer(contactId(contact), accept);
    }),
    tasks: handle(() => contacts.tasks()),
    resolveTask: handle((taskId, action) =>
      contacts.resolveTask(
        boundedString(taskId, MAX_ACCOUNT_ID, 'task'),
        oneOf(action, TASK_ACTIONS, 'answer'),
      ),
    ),
    share: handle((draft) => contacts.share(shareDraft(draft))),
  };
}

function contactId(value: unknown): string {
  return boundedString(value, MAX_ACCOUNT_ID, 'contact');
}

function shareDraft(value: unknown): ShareDraft {
  const draft = record(value, 'task');
  const todo = optional(draft.todo, sharedTodo);
  const context = optional(draft.context, (text) => shortText(text, MAX_SHARE_CONTEXT, 'context'));
  const sourceSessionId = optional(draft.sourceSessionId, uuid);
  const sourceSessionTitle = optional(draft.sourceSessionTitle, taskTitle);
  const sourceTodoId = optional(draft.sourceTodoId, uuid);
  return present<ShareDraft>({
    recipientPersonId: uuid(draft.recipientPersonId),
    title: taskTitle(draft.title),
    message: boundedString(draft.message, MAX_SHARE_CONTEXT, 'message'),
    context,
    sourceSessionId,
    sourceSessionTitle,
    sourceTodoId,
    todo,
    idempotencyKey: boundedString(draft.idempotencyKey, 128, 'key'),
  });
}

/**
 * Serves both the title of the shared task and that of its source session, so a changed limit
 * affects both.
 */
function taskTitle(value: unknown): string {
  return boundedString(value, MAX_NAME, 'title');
}

function sharedTodo(value: unknown): ShareDraft['todo'] {
  const { due, priority } = isRecord(value) ? value : {};
  // The due date is only bounded in length and not read as a date, while the priority must be one
  // of the listed ones.
  return present({
    due: optional(due, (text) => boundedString(text, 64, 'due date')),
    priority: optional(priority, (given) => oneOf(given, PRIORITIES, 'priority')),
  });
}
