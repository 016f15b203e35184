import { EventEmitter } from 'node:events';
import { createEvent } from '../application/events.ts';
import type { Like } from '../application/like.ts';
import { requireReady } from '../application/refusals.ts';
import { system } from '../computer/system.ts';
import { drawOnDesktop, html } from './desktop.ts';

const posted = new Set<Notification>();

export class Notification extends EventEmitter implements Like<Electron.Notification, Notification> {
  static isSupported = () => true;

  title: string;
  body: string;

  constructor({ title = '', body = '' }: Electron.NotificationConstructorOptions = {}) {
    requireReady('Notification');
    super();
    this.title = title;
    this.body = body;
  }

  show(): void {
    if (!system.notifications) {
      this.emit('failed', createEvent({}), 'Notifications are not allowed for this application');
      return;
    }
    posted.add(this);
    this.emit('show', createEvent({}));
  }

  close(): void {
    if (posted.delete(this)) this.emit('close', createEvent({}));
  }

  click(): void {
    posted.delete(this);
    this.emit('click', createEvent({}));
  }
}

drawOnDesktop('Notifications', (onPress) =>
  [...posted].map(
    (each) => html`<article aria-label="${each.title}"><h2>${each.title}</h2><p>${each.body}</p>
      <button ${onPress(`Open ${each.title}`, () => each.click())}>Open</button>
      <button ${onPress(`Dismiss ${each.title}`, () => each.close())}>Dismiss</button></article>`,
  ),
);
