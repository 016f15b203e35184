import { TASK_ACTIONS } from '../../library/contact.ts';
import { shareDraft } from '../checks/people.ts';
import { boundedString, emailAddress, flag, oneOf, uuid } from '../checks/values.ts';
import { type Handlers, handle, type ServiceOf } from '../handler.ts';
import { MAX_ACCOUNT_ID } from '../limits.ts';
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
