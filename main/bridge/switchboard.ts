/**
 * The core's side of the page bridge. One handler answers each request of the table: the sender is checked
 * first, then the arguments, and only then a service is called. What fails reaches the page as its text alone.
 *
 * To follow a request, open the two files of its family. For `library.setTodoDone`, `tables/library.ts` says what it
 * takes and answers, and `handlers/library.ts` how each argument is checked and which service is called. Checks of one
 * family stand below its handlers; those that are long, or that several families need, are in `checks/`.
 */
import type { Handlers, PageRequest } from './handler.ts';
import { accountHandlers } from './handlers/account.ts';
import { activityHandlers } from './handlers/activity.ts';
import { agentsHandlers } from './handlers/agents.ts';
import { appHandlers } from './handlers/app.ts';
import { authHandlers } from './handlers/auth.ts';
import { automationsHandlers } from './handlers/automations.ts';
import { cacheHandlers } from './handlers/cache.ts';
import { chatHandlers } from './handlers/chat.ts';
import { connectorsHandlers } from './handlers/connectors.ts';
import { contactsHandlers } from './handlers/contacts.ts';
import { conversationHandlers } from './handlers/conversation.ts';
import { coreHandlers } from './handlers/core.ts';
import { coreUsageHandlers } from './handlers/core-usage.ts';
import { dictationHandlers } from './handlers/dictation.ts';
import { draftsHandlers } from './handlers/drafts.ts';
import { experimentsHandlers } from './handlers/experiments.ts';
import { filesHandlers } from './handlers/files.ts';
import { generalHandlers } from './handlers/general.ts';
import { layoutHandlers } from './handlers/layout.ts';
import { learnHandlers } from './handlers/learn.ts';
import { libraryHandlers } from './handlers/library.ts';
import { liveMeetingHandlers } from './handlers/live-meeting.ts';
import { needsYouHandlers } from './handlers/needs-you.ts';
import { peopleHandlers } from './handlers/people.ts';
import { placesHandlers } from './handlers/places.ts';
import { presenceHandlers } from './handlers/presence.ts';
import { productAnalyticsHandlers } from './handlers/product-analytics.ts';
import { reportProblemHandlers } from './handlers/report-problem.ts';
import { suggestionsHandlers } from './handlers/suggestions.ts';
import { threadOrderHandlers } from './handlers/thread-order.ts';
import { todoSettingsHandlers } from './handlers/todo-settings.ts';
import { voiceHandlers } from './handlers/voice.ts';
import { weeklyLetterHandlers } from './handlers/weekly-letter.ts';
import { whatsNewHandlers } from './handlers/whats-new.ts';
import { windowHandlers } from './handlers/window.ts';
import { createShortcutPause, type ShortcutPause } from './shortcut-pause.ts';
import type { Everything } from './tables/operation.ts';
import type { IpcInvoke } from './tables/requests.ts';

type Table = typeof IpcInvoke;

/** Who answers each family. What a maker of handlers asks for is what the switchboard must be given. */
const FAMILIES = {
  productAnalytics: productAnalyticsHandlers,
  coreUsage: coreUsageHandlers,
  auth: authHandlers,
  library: libraryHandlers,
  files: filesHandlers,
  chat: chatHandlers,
  core: coreHandlers,
  liveMeeting: liveMeetingHandlers,
  agents: agentsHandlers,
  experiments: experimentsHandlers,
  needsYou: needsYouHandlers,
  presence: presenceHandlers,
  conversation: conversationHandlers,
  automations: automationsHandlers,
  connectors: connectorsHandlers,
  places: placesHandlers,
  weeklyLetter: weeklyLetterHandlers,
  suggestions: suggestionsHandlers,
  whatsNew: whatsNewHandlers,
  people: peopleHandlers,
  voice: voiceHandlers,
  contacts: contactsHandlers,
  todoSettings: todoSettingsHandlers,
  cache: cacheHandlers,
  drafts: draftsHandlers,
  account: accountHandlers,
  activity: activityHandlers,
  layout: layoutHandlers,
  window: windowHandlers,
  dictation: dictationHandlers,
  learn: learnHandlers,
  threadOrder: threadOrderHandlers,
  general: generalHandlers,
  reportProblem: reportProblemHandlers,
  app: appHandlers,
} satisfies { [Family in keyof Table]: (services: never) => Handlers<Table[Family]> };

type Families = typeof FAMILIES;
type HandlerServices = Everything<Parameters<Families[keyof Families]>[0]>;

/** Every service that a page may reach. */
export type PageServices = Omit<HandlerServices, keyof ShortcutPause | 'dictationKeys'>;

export type SwitchboardDeps = PageServices & { isTrustedSender: (frameUrl: string) => boolean };

/** The platform's registry of requests: one listener for each channel. */
export interface RequestRegistry {
  handle: (channel: string, listener: (request: PageRequest, ...args: unknown[]) => unknown) => void;
}

export function registerIpcHandlers(registry: RequestRegistry, deps: SwitchboardDeps): void {
  const given = { ...deps, dictationKeys: deps.dictation };
  const services: HandlerServices = { ...given, pauseForRecording: createShortcutPause(given) };

  function trusted(request: PageRequest): void {
    const frame = request.senderFrame;
    if (!frame || !deps.isTrustedSender(frame.url)) throw new Error('Untrusted sender.');
  }

  for (const [family, handlersOf] of Object.entries(FAMILIES)) {
    forEachRequest(handlersOf(services), family, (channel, answer) => {
      registry.handle(channel, (request, ...args) => {
        trusted(request);
        return answer(request, args);
      });
    });
  }
}

type AnyHandler = (request: PageRequest, args: unknown[]) => unknown;

/** The handlers mirror the table, so a handler's place among them is the name of its channel. */
function forEachRequest(
  handlers: object,
  path: string,
  register: (channel: string, handler: AnyHandler) => void,
): void {
  for (const [name, entry] of Object.entries(handlers)) {
    const channel = `${path}.${name}`;
    if (typeof entry === 'function') register(channel, (request, args) => entry(request, args));
    else forEachRequest(entry, channel, register);
  }
}
