import { agentConversationsRoutes } from './agent-conversations.ts';
import { agentTasksRoutes } from './agent-tasks.ts';
import { automationsRoutes } from './automations.ts';
import { billingRoutes } from './billing.ts';
import type { Routes } from './call.ts';
import { chatQueueRoutes } from './chat-queue.ts';
import { computersRoutes } from './computers.ts';
import { connectorsRoutes } from './connectors.ts';
import { contactsRoutes } from './contacts.ts';
import { contextPacketsRoutes } from './context-packets.ts';
import { eventsRoutes } from './events.ts';
import { experimentsRoutes } from './experiments.ts';
import { filesRoutes } from './files.ts';
import { liveSessionsRoutes } from './live-sessions.ts';
import { mainChatRoutes } from './main-chat.ts';
import { memoryRoutes } from './memory.ts';
import { personsRoutes } from './persons.ts';
import { plansRoutes } from './plans.ts';
import { productAiRoutes } from './product-ai.ts';
import { proposalsRoutes } from './proposals.ts';
import { recordingTimelineRoutes } from './recording-timeline.ts';
import { sessionsRoutes } from './sessions.ts';
import { settingsRoutes } from './settings.ts';
import { speakersRoutes } from './speakers.ts';
import { tagsRoutes } from './tags.ts';
import { todosRoutes } from './todos.ts';
import { transcriptionsRoutes } from './transcriptions.ts';
import { userRoutes } from './user.ts';
import { vocabularyRoutes } from './vocabulary.ts';

/** Every operation that the client has. */
export const ROUTES: Routes = {
  ...userRoutes,
  ...settingsRoutes,
  ...vocabularyRoutes,
  ...experimentsRoutes,
  ...billingRoutes,
  ...personsRoutes,
  ...contactsRoutes,
  ...contextPacketsRoutes,
  ...sessionsRoutes,
  ...eventsRoutes,
  ...recordingTimelineRoutes,
  ...liveSessionsRoutes,
  ...transcriptionsRoutes,
  ...speakersRoutes,
  ...mainChatRoutes,
  ...tagsRoutes,
  ...todosRoutes,
  ...proposalsRoutes,
  ...filesRoutes,
  ...computersRoutes,
  ...agentConversationsRoutes,
  ...agentTasksRoutes,
  ...plansRoutes,
  ...chatQueueRoutes,
  ...automationsRoutes,
  ...connectorsRoutes,
  ...memoryRoutes,
  ...productAiRoutes,
};
