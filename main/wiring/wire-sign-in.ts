/** What every area does when somebody signs in or out, and what must happen before they may leave. */
import { pause, schedule, waitAtMost } from '../base/schedule.ts';
import { createSignInReaction } from '../shell/life/sign-in-reaction.ts';
import { createBeforeSignOut } from '../shell/life/sign-out.ts';
import type { Application } from './application.ts';

/** As long as a quit takes for them. */
const LAST_WRITES_MS = 2500;
/** What a page has just handed over, the core has written down by then. */
const WRITTEN_DOWN_MS = 200;

export interface WiredSignIn {
  signedIn: () => boolean;
  /** Answers false to stay signed in. */
  beforeSignOut: () => Promise<boolean>;
  /** Nobody wished for that: what is written and not said yet waits for the next sign-in. */
  beforeSessionEnds: () => Promise<void>;
}

export function wireSignIn(application: Application): WiredSignIn {
  const { auth, api, handOver, telemetryAccountId, windows, features, agents, meetings } = application;

  const reaction = createSignInReaction({
    ...application,
    ...meetings,
    ...agents,
    ...application.live,
    ...application.accountData,
    ...application.chatting,
    ...application.filing,
    dictation: application.dictating.dictation,
    needsYou: application.attention.needsYou,
    quietBanners: application.attention.quietBanners,
    guideWindow: application.settings.guideWindow,
    refreshMenus: application.menus.refreshMenus,
    refreshFeatures: features.push,
    experiments: features,
    learn: { read: application.learn.get },
    windows: windows.manager,
    authChanged: (state) => windows.send('authChanged', state),
  });
  auth.onChange(reaction.react);
  auth.onAccountLearned(() => void telemetryAccountId());

  const beforeSignOut = createBeforeSignOut({
    ...application,
    mint: () => auth.getSessionToken(),
    async takeLastWords() {
      await handOver.ask();
      await waitAtMost(schedule, LAST_WRITES_MS, api.written());
    },
    meetings: {
      underWay: () => agents.core.getStatus().meeting.active !== null,
      liveId: () => meetings.meetingHost?.status().active?.meetingId,
      end: () => meetings.meetingHost?.end(),
    },
    beginDraining: agents.beginDraining,
  });

  async function beforeSessionEnds(): Promise<void> {
    await handOver.ask();
    await pause(schedule, WRITTEN_DOWN_MS);
    await application.drafts.setAside();
  }

  return { signedIn: reaction.signedIn, beforeSignOut, beforeSessionEnds };
}
