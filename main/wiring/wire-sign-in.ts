/** What every area does when somebody signs in or out, and what must happen before they may leave. */
import { createSignInReaction } from '../shell/life/sign-in-reaction.ts';
import { createBeforeSignOut } from '../shell/life/sign-out.ts';
import type { Application } from './application.ts';

export interface WiredSignIn {
  signedIn: () => boolean;
  /** Answers false to stay signed in. */
  beforeSignOut: () => Promise<boolean>;
}

export function wireSignIn(application: Application): WiredSignIn {
  const { auth, telemetryAccountId, windows, features, agents, meetings } = application;

  const reaction = createSignInReaction({
    ...application,
    ...meetings,
    ...agents,
    ...application.live,
    ...application.accountData,
    ...application.chatting,
    ...application.filing,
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

  return {
    signedIn: reaction.signedIn,
    beforeSignOut: createBeforeSignOut({
      ...application,
      mint: () => auth.getSessionToken(),
      meetings: {
        underWay: () => agents.core.getStatus().meeting.active !== null,
        liveId: () => meetings.meetingHost?.status().active?.meetingId,
        end: () => meetings.meetingHost?.end(),
      },
      beginDraining: agents.beginDraining,
    }),
  };
}
