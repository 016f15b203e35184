/**
 * Follows links into the application. A link shows the main window at once; whether it belongs to the account
 * that is signed in here, only the back end knows. If not, the person may switch accounts.
 */
import type { OpenLink } from './open-link.ts';

export interface OpenLinksDeps {
  show: () => void;
  signedIn: () => boolean;
  /** The number of the sign-in. */
  generation: () => number;
  compare: (id: string) => Promise<{ sameAccount: boolean }>;
  askToSwitch: () => Promise<boolean>;
  signOut: () => Promise<unknown>;
}

export interface OpenLinks {
  open: (link: OpenLink) => void;
  /** The launch is over: links that came before now show the window. */
  start: () => void;
  /** The sign-in changed, and a link may have waited for it. */
  reconcile: () => void;
}

export function createOpenLinks(deps: OpenLinksDeps): OpenLinks {
  const { show, signedIn, generation, compare, askToSwitch, signOut } = deps;
  /** Only the latest link counts: the person has moved on from any before it. */
  let waiting: string | undefined;
  let started = false;
  let showDue = false;
  let settling = false;

  async function settle(): Promise<void> {
    if (!started || settling) return;
    settling = true;
    while (waiting !== undefined && signedIn()) {
      const id = waiting;
      waiting = undefined;
      await follow(id).catch((failure) => console.warn('[open-link] could not compare a link:', failure));
    }
    settling = false;
  }

  async function follow(id: string): Promise<void> {
    const begun = generation();
    const { sameAccount } = await compare(id);
    if (sameAccount || generation() !== begun) return;
    if ((await askToSwitch()) && generation() === begun) await signOut();
  }

  return {
    open({ id }) {
      waiting = id ?? waiting;
      if (!started) {
        showDue = true;
        return;
      }
      show();
      void settle();
    },
    start() {
      started = true;
      if (showDue) show();
      void settle();
    },
    reconcile: () => void settle(),
  };
}
