/**
 * Sees an authorization through that a page began. The user agrees in a browser, which tells the application nothing:
 * so the back end is asked until it knows of the connection. One authorization runs at a time.
 */
import { type Now, type Schedule, waitAtMost } from '../../base/schedule.ts';
import { unlessAborted } from '../../base/unless-aborted.ts';
import type { ConnectorBrowser } from './authorization-browser.ts';
import type { ConnectorConnection, OpenAuthorization } from './connectors.ts';

const TIME_LIMIT_MS = 10 * 60_000;
const POLL_MS = 2000;
const MAX_STATUS_FAILURES = 5;
const EXPIRED = 'The authorization link expired.';

export interface ConnectorAuthorizationDeps {
  generation: () => number;
  now: Now;
  schedule: Schedule;
  status: (slug: string, connectionId: string) => Promise<ConnectorConnection>;
  open: (url: string, windowId: number) => Promise<ConnectorBrowser>;
  /** Brings the window that asked back to the front. */
  focus: (windowId: number) => void;
  failed: (error: unknown) => void;
}

interface Attempt {
  windowId: number;
  control: AbortController;
  finished: Promise<unknown>;
}

/** What the steps of one attempt share. */
interface Progress {
  signal: AbortSignal;
  /** Fails once the attempt was aborted or its account has left. */
  check: () => void;
  readStatus: () => Promise<ConnectorConnection>;
  browser?: ConnectorBrowser;
  isBrowserClosed: boolean;
  isFinishing: boolean;
  /** Ends the pause between two reads. */
  wake?: () => void;
}

export type ConnectorAuthorization = ReturnType<typeof createConnectorAuthorization>;

export function createConnectorAuthorization(deps: ConnectorAuthorizationDeps) {
  const { generation, now, schedule, failed } = deps;
  const attempts = new Map<string, Attempt>();
  let isStopping = false;

  async function finish(
    windowId: number,
    attemptId: string,
    slug: string,
    { connectionId, authorizationUrl, expiresAt }: OpenAuthorization,
  ): Promise<ConnectorConnection> {
    if (isStopping) throw new Error('The client is quitting.');
    const begun = generation();
    const control = new AbortController();
    const { signal } = control;
    const deadline = Math.min(now() + TIME_LIMIT_MS, expiresAt ? Date.parse(expiresAt) : Infinity);
    const expiry = schedule(() => control.abort(new Error(EXPIRED)), Math.max(1, deadline - now()));
    const predecessors = closeAll();
    const progress: Progress = {
      signal,
      check() {
        signal.throwIfAborted();
        if (generation() !== begun) throw new Error('The signed-in account changed.');
      },
      readStatus: () => unlessAborted(deps.status(slug, connectionId), signal),
      isBrowserClosed: false,
      isFinishing: false,
    };

    async function authorize(): Promise<ConnectorConnection> {
      await predecessors;
      progress.check();
      const connection = await progress.readStatus();
      progress.check();
      if (connection.state === 'connected') return connection;
      if (!authorizationUrl || now() >= deadline) throw new Error(EXPIRED);
      await openBrowser(progress, authorizationUrl, windowId);
      return confirmed(progress);
    }

    async function run(): Promise<ConnectorConnection> {
      let wasDismissed = false;
      try {
        return await authorize();
      } catch (failure) {
        // Whoever closed the browser has turned to something else.
        wasDismissed = progress.isBrowserClosed;
        throw failure;
      } finally {
        progress.isFinishing = true;
        expiry.cancel();
        await progress.browser?.close().catch(failed);
        if (attempts.get(attemptId)?.control === control) attempts.delete(attemptId);
        if (!signal.aborted && generation() === begun && !wasDismissed) deps.focus(windowId);
      }
    }

    const finished = run();
    attempts.set(attemptId, { windowId, control, finished });
    return finished;
  }

  async function openBrowser(progress: Progress, url: string, windowId: number): Promise<void> {
    progress.browser = await deps.open(url, windowId).catch((failure) => {
      failed(failure);
      throw new Error('The authorization browser could not open.');
    });
    void progress.browser.closed
      .catch((failure) => {
        if (!progress.isFinishing) failed(failure);
      })
      .then(() => {
        progress.isBrowserClosed = true;
        progress.wake?.();
      });
    progress.check();
  }

  async function confirmed(progress: Progress): Promise<ConnectorConnection> {
    let failures = 0;
    for (;;) {
      // The user may have agreed just before closing the browser: one read after that decides.
      const isLast = progress.isBrowserClosed;
      const connection = await progress.readStatus().catch((failure) => {
        progress.signal.throwIfAborted();
        failures += 1;
        if (isLast || failures >= MAX_STATUS_FAILURES) throw failure;
      });
      progress.check();
      if (connection) {
        if (connection.state === 'connected') return connection;
        if (isLast || connection.state !== 'connecting') throw new Error('The connection was not confirmed.');
        failures = 0;
      }
      if (!progress.isBrowserClosed) await untilNextPoll(progress);
      progress.check();
    }
  }

  async function untilNextPoll(progress: Progress): Promise<void> {
    const woken = new Promise<void>((resolve) => {
      progress.wake = resolve;
    });
    await waitAtMost(schedule, POLL_MS, unlessAborted(woken, progress.signal));
    progress.wake?.();
  }

  async function closeAll(): Promise<void> {
    const active = [...attempts.values()];
    for (const { control } of active) control.abort();
    await Promise.allSettled(active.map(({ finished }) => finished));
  }

  return {
    finish,
    cancel(windowId: number, attemptId: string): void {
      const attempt = attempts.get(attemptId);
      if (attempt?.windowId === windowId) attempt.control.abort();
    },
    closeWindow(windowId: number): void {
      for (const attempt of attempts.values()) {
        if (attempt.windowId === windowId) attempt.control.abort();
      }
    },
    closeAll,
    hasActive: () => attempts.size > 0,
    shutdown(): Promise<void> {
      isStopping = true;
      return closeAll();
    },
  };
}
