/*
 * Keeps the notifications that the application has shown and draws them on the desktop with
 * buttons to open or dismiss them. `show` adds to the shared set, while `close` and `click` take
 * away from it, and each tells the notification's listeners.
 */
import { EventEmitter } from 'node:events';
import { drawOnDesktop, html } from './desktop.ts';
import { createEvent } from './event.ts';
import { system } from './system.ts';

type Members = 'show' | 'close' | 'title' | 'body';

const posted = new Set<Notification>();

export class Notification extends EventEmitter implements Pick<Electron.Notification, Members> {
  static isSupported = () => true;

  title: string;
  body: string;

  constructor({ title = '', body = '' }: Electron.NotificationConstructorOptions = {}) {
    super();
    this.title = title;
    this.body = body;
  }

  show(): void {
    if (!system.notifications) {
      this.emit('failed', createEvent({}), 'Notifications are not allowed for this application');
      return;
    }
    // Showing one twice keeps a single entry, though `show` is emitted again.
    posted.add(this);
    this.emit('show', createEvent({}));
  }

  close(): void {
    // Emits only if it was still posted, so closing twice tells listeners once.
    if (posted.delete(this)) this.emit('close', createEvent({}));
  }

  click(): void {
    // Taken away before listeners hear of the click, so a `close` called by one of them emits
    // nothing.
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
