/** The chat with the product AI: its client, who hears of its turns, and what goes with a message. */
import { app, shell } from 'electron';
import { language } from '../../../catalogs/app-language.ts';
import type { DeviceWording } from '../../../catalogs/device-wording.ts';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { localChatRecord } from '../../account/back-end/sessions.ts';
import { PLACES } from '../../account/feature-flags.ts';
import type { AuthService } from '../../account/sign-in/sign-in-service.ts';
import type { Outbox } from '../../account/stores/outbox.ts';
import { uuidv7 } from '../../base/identifiers.ts';
import { network } from '../../base/network.ts';
import { schedule } from '../../base/schedule.ts';
import { timeZone } from '../../base/time-zone.ts';
import { noTraceHeaders, tracedConnect } from '../../base/trace-headers.ts';
import type { ChatDeps } from '../../bridge/handlers/chat.ts';
import type { ConversationDeps } from '../../bridge/handlers/conversation.ts';
import type { PlacesDeps } from '../../bridge/handlers/places.ts';
import {
  type CurrentConversation,
  createCurrentConversation,
} from '../../chat/current/conversation-reporter.ts';
import { createNorivaChat, type NorivaChat, type NorivaChatDeps } from '../../chat/noriva-chat.ts';
import { type ChatRoutingDeps, createChatRouting } from '../../chat/outputs/chat-routing.ts';
import { createRequestAnalytics } from '../../chat/outputs/request-analytics.ts';
import {
  helperLocationReader,
  LOCATION_SETTINGS_URL,
  noLocationReader,
  WINDOWS_LOCATION_SETTINGS_URL,
  windowsLocationReader,
} from '../../chat/places/location-readers.ts';
import { createMacLocation, type MacLocation } from '../../chat/places/mac-location.ts';
import { createPlaceMaps, type PlaceMaps } from '../../chat/places/place-maps.ts';
import { type CreateChat, chatCreation } from '../../chat/sends/create-chat.ts';
import { persistentClientId } from '../../chat/socket/client-id.ts';
import type { OpenTurns } from '../../conversation/events/open-turns.ts';
import type { Library } from '../../library/library.ts';
import type { LibraryChange } from '../../library/library-change.ts';
import { createRemoteTurns } from '../../library/live-sync/remote-turns.ts';
import { createTurnRelay } from '../../library/live-sync/turn-relay.ts';
import type { Analytics } from '../../shell/analytics/analytics.ts';
import type { Experiments } from '../../shell/features/experiments.ts';
import type { LearnStep } from '../../shell/onboarding/learn-state.ts';
import type { WiredAgents } from '../agents/wire-agents.ts';
import type { WiredMeetings } from '../meetings/wire-meetings.ts';
import type { MainWindows } from '../shell/wire-windows.ts';

export interface ChatSurroundings extends Pick<NorivaChatDeps, 'apiUrl' | 'generation'> {
  platform: NodeJS.Platform;
  inUserData: (...path: string[]) => string;
  auth: Pick<AuthService, 'getSessionToken'>;
  api: QuarroApi;
  outbox: Pick<Outbox, 'open'>;
  accountId: () => Promise<string | undefined>;
  wording: Pick<DeviceWording, 'onThis'>;
  analytics: Pick<Analytics, 'capture'>;
  experiments: Pick<Experiments, 'flags'>;
  learn: { after: <Answer>(step: LearnStep | undefined, work: Promise<Answer>) => Promise<Answer> };
  windows: Pick<MainWindows, 'send' | 'manager'>;
  library: Pick<Library, 'add' | 'deletion' | 'syncChat' | 'syncedTurnChat'>;
  openTurns: OpenTurns;
  liveSync: ChatRoutingDeps['liveSync'];
  live: () => {
    liveAsk: ChatRoutingDeps['liveAsk'];
    liveMeetings: { current: () => { state: string } | null | undefined };
  };
  meetings: Pick<WiredMeetings, 'meetingHost' | 'helperPath'>;
  agents: () => Pick<WiredAgents, 'thisComputer'>;
}

export interface WiredChat {
  /** Everything in the core sends to the product AI through this. */
  chat: NorivaChat;
  createChat: CreateChat;
  /** Tells the pages of a change of the library, unless a turn that streams holds it back. */
  libraryChanged: (change: LibraryChange) => void;
  currentConversation: CurrentConversation;
  placeMaps: PlaceMaps;
  macLocation: MacLocation;
  /** Whose the requests under way are is forgotten with their sign-in. */
  localRequests: { clear: () => void };
  pages: Pick<ChatDeps, 'chat'> & PlacesDeps & ConversationDeps;
}

export function wireChat(surroundings: ChatSurroundings): WiredChat {
  const { api, generation, windows, library, openTurns, experiments, learn, live } = surroundings;
  const now = Date.now;

  const createChat = chatCreation({ api, library, generation });
  const imClientId = persistentClientId(surroundings.inUserData('im-client-id'));
  const currentConversation = createCurrentConversation({
    api,
    generation,
    deviceId: imClientId,
    isOnScreen: windows.manager.shows,
    onChange: () => windows.send('conversationChanged'),
    now,
  });
  const turns = createTurnRelay({ library, forward: (update) => windows.send('chatTurn', update) });
  const libraryChanged = (change: LibraryChange) => {
    if (!turns.holds(change)) windows.send('libraryChanged', change);
  };
  const remoteTurns = createRemoteTurns({
    openTurns,
    library,
    changed: (sessionId) => libraryChanged({ kind: 'events', sessionId }),
  });
  const placeMaps = createPlaceMaps({ api, language: () => language, now });
  const macLocation = wireLocation(surroundings);
  const { clear: forgetRequests, ...reports } = createRequestAnalytics(surroundings);

  const norivaChat = createNorivaChat({
    ...surroundings,
    ...reports,
    ...createChatRouting({
      ...surroundings,
      queueChanged: (change) => windows.send('chatQueueChanged', change),
      steered: (steer) => windows.send('chatSteer', steer),
      libraryChanged,
      turns,
      remoteTurns,
      liveAsk: { update: (update) => live().liveAsk.update(update) },
      currentConversation,
      networkRecovered: () => surroundings.meetings.meetingHost?.networkRecovered(),
    }),
    connect: tracedConnect(network.connect, noTraceHeaders),
    getSessionToken: () => surroundings.auth.getSessionToken(),
    clientDeviceId: () => surroundings.agents().thisComputer(),
    onRenamed: (from, to) => windows.send('chatRenamed', { from, to }),
    clientId: imClientId,
    outbox: surroundings.outbox.open,
    createChatSession: createChat,
    holdChat: (id, parent) => library.add(localChatRecord(id, parent)),
    deletion: library.deletion,
    taskKnown: api.isChatTaskKnown,
    stopTask: api.stopChatTask,
    listQueue: api.listChatQueue,
    deleteTask: api.deleteChatTask,
    openTurnChat: (taskId) => openTurns.sessionOf(taskId) ?? library.syncedTurnChat(taskId),
    timeZone,
    deviceLocale: () => app.getLocale(),
    userLocation: async () => (experiments.flags()[PLACES] ? macLocation.forChat() : undefined),
    onThis: surroundings.wording.onThis,
    newId: () => uuidv7(),
    random: Math.random,
    monotonic: () => performance.now(),
    now,
    schedule,
  });

  const chat: NorivaChat = {
    ...norivaChat,
    send(...message) {
      const meeting = live().liveMeetings.current();
      const sent = learn.after('ask', norivaChat.send(...message));
      return learn.after(meeting && meeting.state !== 'ended' ? 'meetingAsk' : undefined, sent);
    },
    close() {
      norivaChat.close();
      turns.clear();
    },
  };

  return {
    chat,
    createChat,
    libraryChanged,
    currentConversation,
    placeMaps,
    macLocation,
    localRequests: { clear: forgetRequests },
    pages: {
      chat: {
        ...chat,
        create: async (key, parent, id) => ({
          sessionId: await createChat(key ?? crypto.randomUUID(), parent, id),
        }),
      },
      conversation: currentConversation,
      places: { map: placeMaps.get, locationAccess: macLocation.access, turnOnLocation: macLocation.turnOn },
    },
  };
}

function wireLocation({ platform, meetings: { helperPath } }: ChatSurroundings): MacLocation {
  const isWindows = platform === 'win32';
  const onMac = helperPath === undefined ? noLocationReader : helperLocationReader(helperPath);
  return createMacLocation({
    read: isWindows ? windowsLocationReader() : onMac,
    openSettings: () => shell.openExternal(isWindows ? WINDOWS_LOCATION_SETTINGS_URL : LOCATION_SETTINGS_URL),
    cacheReadings: !isWindows,
    now: Date.now,
    schedule,
  });
}
