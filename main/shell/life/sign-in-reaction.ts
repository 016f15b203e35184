/**
 * What the core does when the sign-in changes. Its services outlive the account: each is told here, in an order
 * that matters, to begin for the account that came or to forget the one that left.
 */
import type { AuthState } from '../../account/sign-in/auth-state.ts';
import { type Step, withoutWaiting } from '../../base/without-waiting.ts';

export interface SignInReactionDeps {
  coreUsage: { resume: Step; close: Step };
  /** Learns whose the sign-in is, where the stored credential doesn't tell yet. */
  telemetryAccountId: () => Promise<unknown>;
  refreshMenus: Step;
  /** Tells the main windows. */
  authChanged: (state: AuthState) => void;
  needsYou: { refreshSettings: Step };
  refreshFeatures: Step;
  experiments: { refresh: Step };
  learn: { read: Step };
  windows: { resetTabs: Step };
  dictation: { keepAll: Step };
  localData: { erase: Step };
  guideWindow: { end: Step };
  openTurns: { clear: Step };
  refreshConversations: Step;
  autoConnect: { reconcile: Step };
  agentsStatus: { refresh: Step; reset: Step };
  quietBanners: { closeAll: Step };
  meetingCapture: { reconcile: Step };
  meetingHost: { accountChanged: Step } | undefined;
  liveSession: { resume: Step; reset: Step };
  chat: { start: Step; close: Step };
  connectors: { warm: Step };
  connectorAuthorization: { closeAll: Step };
  liveMeetings: { reset: Step };
  liveAsk: { reset: Step };
  forgetLanguage: Step;
  liveSync: { close: Step };
  currentConversation: { close: Step };
  voice: { reset: Step };
  files: { clear: Step };
  outputCopies: { clear: Step };
  neighborCopies: { clear: Step };
  outputs: { reset: Step };
  htmlSandbox: { closeAll: Step };
  placeMaps: { clear: Step };
  macLocation: { clear: Step };
}

export interface SignInReaction {
  /** The listener for every state that the sign-in takes, also one that it had before. */
  react: (state: AuthState) => void;
  signedIn: () => boolean;
}

const run = withoutWaiting('[auth] a service could not follow the sign-in:');

export function createSignInReaction(services: SignInReactionDeps): SignInReaction {
  let signedIn = false;

  return {
    signedIn: () => signedIn,
    react(state) {
      const wasSignedIn = signedIn;
      signedIn = state.status === 'signed_in';

      // Only a sign-in that nobody ended leaves a reason, and whoever was in the middle of a sentence may come back to it.
      if (state.status === 'signed_out' && state.error) run(services.dictation.keepAll);
      run(signedIn ? services.coreUsage.resume : services.coreUsage.close);
      if (!signedIn) run(services.connectorAuthorization.closeAll);
      run(services.telemetryAccountId);
      if (signedIn !== wasSignedIn) run(services.refreshMenus);
      run(() => services.authChanged(state));
      tellOfChange(services, signedIn);
      if (state.status === 'signed_in') beginAccount(services);
      if (state.status === 'signed_out') forgetAccount(services);
    },
  };
}

function tellOfChange(services: SignInReactionDeps, signedIn: boolean): void {
  run(services.refreshConversations);
  run(services.needsYou.refreshSettings);
  run(services.meetingCapture.reconcile);
  run(services.meetingHost?.accountChanged);
  if (signedIn) run(services.liveSession.resume);
  run(services.refreshFeatures);
  run(services.autoConnect.reconcile);
  if (signedIn) run(services.experiments.refresh);
  if (signedIn) run(services.agentsStatus.refresh);
}

/** Also runs when only the profile changed, so nothing here minds being told twice. */
function beginAccount({ chat, connectors, learn }: SignInReactionDeps): void {
  run(chat.start);
  run(connectors.warm);
  run(learn.read);
}

function forgetAccount(services: SignInReactionDeps): void {
  run(services.chat.close);
  run(services.openTurns.clear);
  run(services.liveMeetings.reset);
  run(services.liveAsk.reset);
  run(services.liveSession.reset);
  run(services.forgetLanguage);
  run(services.liveSync.close);
  run(services.currentConversation.close);
  run(services.agentsStatus.reset);
  run(services.voice.reset);
  run(services.windows.resetTabs);
  run(services.localData.erase);
  run(services.files.clear);
  run(services.outputCopies.clear);
  run(services.neighborCopies.clear);
  run(services.outputs.reset);
  run(services.htmlSandbox.closeAll);
  run(services.guideWindow.end);
  run(services.placeMaps.clear);
  run(services.macLocation.clear);
  run(services.quietBanners.closeAll);
}
