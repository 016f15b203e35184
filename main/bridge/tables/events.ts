import type { AuthState } from '../../account/sign-in/auth-state.ts';
import type { AgentsView } from '../../agents/computer/agents-status.ts';
import type { CoreStatus } from '../../agents/daemon/core-status.ts';
import type { ChatQueueChanged, ChatRenamed, ChatSteer, ChatTurnUpdate } from '../../chat/chat-turn.ts';
import type { DictationPermissions } from '../../dictation/dictation-permissions.ts';
import type { DictationState } from '../../dictation/dictation-state.ts';
import type { RingSettings } from '../../dictation/ring-settings.ts';
import type { LibraryChange } from '../../library/library-change.ts';
import type { NeedsYouItem } from '../../shell/attention/needs-you-item.ts';
import type { ExperimentsState } from '../../shell/features/experiments-state.ts';
import type { LearnState } from '../../shell/onboarding/learn-state.ts';
import type { GeneralState } from '../../shell/settings/general-state.ts';
import type { ThreadOrder } from '../../shell/thread-order/thread-order.ts';
import type { NavigationTarget } from '../../shell/windows/navigation-target.ts';
import type { TabCommand } from '../../shell/windows/window-tabs.ts';
import type { CrossingMeeting } from '../live-meeting-crossing.ts';
import { event } from './operation.ts';

/**
 * Every event that the core sends to the main windows. The channel of an event is its name. Nothing is kept for a
 * page that isn't listening yet: it reads the state by request.
 */
export const IpcEvent = {
  authChanged: event('auth.onChange')<AuthState>(),
  /** The account is about to leave: what is typed must be handed over now, and `drafts.handedOver` be said. */
  handOver: event('drafts.onHandOver')(),
  /** Of one message, the queue's event comes before the turn's. */
  chatTurn: event('chat.onTurn')<ChatTurnUpdate>(),
  chatRenamed: event('chat.onRenamed')<ChatRenamed>(),
  chatQueueChanged: event('chat.onQueueChanged')<ChatQueueChanged>(),
  chatSteer: event('chat.onSteer')<ChatSteer>(),
  agentsChanged: event('agents.onStatusChange')<AgentsView>(),
  learnChanged: event('learn.onChange')<LearnState>(),
  threadOrderChanged: event('threadOrder.onChange')<ThreadOrder>(),
  conversationChanged: event('conversation.onChange')(),
  coreChanged: event('core.onChange')<CoreStatus>(),
  /** None when no meeting is shown any more. Its lines are left out while they stay the same. */
  liveMeetingChanged: event('liveMeeting.onChange')<CrossingMeeting>(),
  experimentsChanged: event('experiments.onChange')<ExperimentsState>(),
  /** How many things need the user. */
  needsYouChanged: event('needsYou.onChange')<number>(),
  /** Whether the user is away. */
  presenceChanged: event('presence.onChange')<boolean>(),
  needsYouListChanged: event('needsYou.onListChange')<NeedsYouItem[]>(),
  generalChanged: event('general.onChange')<GeneralState>(),
  dictationState: event('dictation.onState')<DictationState>(),
  dictationRingChanged: event('dictation.onRingChange')<RingSettings>(),
  dictationHistoryChanged: event('dictation.history.onChange')(),
  dictationPermissionsChanged: event('dictation.onPermissionsChange')<DictationPermissions>(),
  libraryChanged: event('library.onChange')<LibraryChange>(),

  /** These go to the focused window only. */
  navigate: event('app.onNavigate')<NavigationTarget>(),
  tab: event('window.onTab')<TabCommand>(),
  toggleSidebar: event('app.onToggleSidebar')(),
  toggleList: event('app.onToggleList')(),
  attachFiles: event('app.onAttachFiles')(),
  reportProblem: event('app.onReportProblem')(),

  /** A swipe, or a side button of the mouse, on this window. */
  history: event('app.onHistory')<'back' | 'forward'>(),
};
