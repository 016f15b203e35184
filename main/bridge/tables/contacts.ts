/*
 * Declares the requests that connect the user with other people, tie those contacts to person
 * records, and share tasks with them. `list` and `tasks` read the two lists, and the other
 * requests change one entry or send something new.
 */
import type {
  ConnectResult,
  Contact,
  LinkOutcome,
  ShareDraft,
  SharedTask,
  ShareOutcome,
  TaskAction,
} from '../../library/people/contact.ts';
import type { Person } from '../../library/people/person.ts';
import { request } from './operation.ts';

/**
 * Two kinds of id are in use, both plain strings: `connect` and `unlink` go by person id, `answer`
 * goes by contact user id, and `link` takes the person id first and the contact user id second.
 * Swapping them passes the type checker.
 */
export const contacts = {
  list: request<() => Contact[]>(0),
  connect: request<(personId: string, email: string) => ConnectResult>(2),
  link: request<(personId: string, contactUserId: string) => LinkOutcome>(2),
  unlink: request<(personId: string) => Person>(1),
  answer: request<(contactUserId: string, accept: boolean) => void>(2),
  tasks: request<() => SharedTask[]>(0),
  resolveTask: request<(taskId: string, action: TaskAction) => void>(2),
  share: request<(draft: ShareDraft) => ShareOutcome>(1),
};
