/**
 * The shapes that the switchboard works with, all taken from the request table: what a handler gets (anything
 * at all, since a page sent it), what it must answer, and the service behind it.
 */
import type { Request } from './tables/operation.ts';

/** The platform's note of who asks, as far as it is looked at. */
export interface PageRequest {
  readonly senderFrame: SendingFrame | null;
  readonly sender?: SendingPage;
}

export interface SendingFrame {
  readonly url: string;
  readonly parent: unknown;
}

/** The window's page: its number names the window in the core. */
export interface SendingPage {
  readonly id: number;
  /** The page is gone, or shows another document. */
  on(event: 'destroyed', listener: () => void): unknown;
  on(event: 'did-navigate', listener: () => void): unknown;
}

export type Later<Result> = Result | Promise<Result>;

export type Handler<Arguments extends unknown[], Result> = (
  request: PageRequest,
  args: Arguments,
) => Later<Result>;

/** As many arguments as a page can send, none of them trusted. */
type Unchecked<Arguments extends unknown[]> = { [Place in keyof Arguments]-?: unknown };

export type Handlers<Table> = {
  readonly [Name in keyof Table]: Table[Name] extends Request<infer Call>
    ? Handler<Unchecked<Parameters<Call>>, ReturnType<Call>>
    : Handlers<Table[Name]>;
};

/** The service that a family of requests reaches when each operation passes its checked arguments on. */
export type ServiceOf<Table> = {
  readonly [Name in keyof Table]: Table[Name] extends Request<infer Call>
    ? (...args: Parameters<Call>) => Later<ReturnType<Call>>
    : ServiceOf<Table[Name]>;
};

/** The same for operations that belong to one window: its number comes first. */
export type WindowServiceOf<Table> = {
  readonly [Name in keyof Table]: Table[Name] extends Request<infer Call>
    ? (windowId: number, ...args: Parameters<Call>) => Later<ReturnType<Call>>
    : never;
};

const NO_WINDOW = -1;

export function handle<Arguments extends unknown[], Result>(
  run: (...args: Arguments) => Later<Result>,
): Handler<Arguments, Result> {
  return (_request, args) => run(...args);
}

export function handleFrom<Arguments extends unknown[], Result>(
  run: (windowId: number, ...args: Arguments) => Later<Result>,
): Handler<Arguments, Result> {
  return ({ sender }, args) => run(sender?.id ?? NO_WINDOW, ...args);
}

/** Handles observations of use, which only the window's own page may make, never a frame inside it. */
export function coreHandle<Arguments extends unknown[], Result>(
  run: (windowId: number, ...args: Arguments) => Later<Result>,
): Handler<Arguments, Result> {
  return ({ sender, senderFrame }, args) => {
    if (!sender || senderFrame?.parent) throw new Error('Invalid core usage frame.');
    return run(sender.id, ...args);
  };
}
