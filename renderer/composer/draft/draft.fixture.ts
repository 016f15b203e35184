import type { ReplyTarget } from '../replies/reply-target.ts';
import type { CarriedItem } from './carried-item.ts';

export const device = (name: string): CarriedItem => ({
  id: name,
  kind: 'device',
  path: `/${name}`,
  name,
  mime: 'text/plain',
  bytes: 1,
});
export const todo = (name: string): CarriedItem => ({ id: name, kind: 'todo', todoId: `${name}-id`, name });
export const library = (name: string): CarriedItem => ({
  id: name,
  kind: 'library',
  fileId: `${name}-id`,
  name,
});
export const several = (count: number, make: (name: string) => CarriedItem, prefix = 'n') =>
  Array.from({ length: count }, (_, at) => make(`${prefix}${at}`));

export const QUOTE: ReplyTarget = {
  messageId: 'm1',
  author: 'claude',
  excerpt: 'Done',
  text: 'Done.',
  conversationId: 'there',
};
