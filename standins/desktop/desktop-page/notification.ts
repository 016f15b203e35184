import { EventEmitter } from 'node:events';
import { app } from '../application/app.ts';
import { createEvent } from '../application/events.ts';
import type { Like } from '../application/like.ts';
import { requireReady } from '../application/refusals.ts';
import { played } from '../computer/platform.ts';
import { changeSystem, system } from '../computer/system.ts';
import { drawOnDesktop, html } from './desktop.ts';

const posted = new Set<Notification>();

/** A Mac asks the person as soon as the application looks for notifications, and only then. */
let isAsking = false;
function look(): void {
  isAsking = played === 'darwin' && system.notifications === 'not-determined';
}

function answer(notifications: boolean): void {
  isAsking = false;
  changeSystem({ notifications });
}

export class Notification extends EventEmitter implements Like<Electron.Notification, Notification> {
  static isSupported(): boolean {
    requireReady('Notification');
    look();
    return true;
  }

  title: string;
  body: string;

  constructor({ title = '', body = '' }: Electron.NotificationConstructorOptions = {}) {
    requireReady('Notification');
    super();
    this.title = title;
    this.body = body;
  }

  show(): void {
    look();
    if (system.notifications !== true) {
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

drawOnDesktop('Notifications', (onPress) => [
  ...(isAsking
    ? [
        html`<article aria-label="Question"><h2>“${app.getName()}” would like to send you notifications</h2>
      <button ${onPress('Allow', () => answer(true))}>Allow</button>
      <button ${onPress('Don’t Allow', () => answer(false))}>Don’t Allow</button></article>`,
      ]
    : []),
  ...[...posted].map(
    (each) => html`<article aria-label="${each.title}"><h2>${each.title}</h2><p>${each.body}</p>
      <button ${onPress(`Open ${each.title}`, () => each.click())}>Open</button>
      <button ${onPress(`Dismiss ${each.title}`, () => each.close())}>Dismiss</button></article>`,
  ),
]);
