import { billingRoutes } from './account/billing.ts';
import { connectorsRoutes } from './account/connectors.ts';
import { experimentsRoutes } from './account/experiments.ts';
import { settingsRoutes } from './account/settings.ts';
import { userRoutes } from './account/user.ts';
import { vocabularyRoutes } from './account/vocabulary.ts';
import { agentConversationsRoutes } from './agents/agent-conversations.ts';
import { agentTasksRoutes } from './agents/agent-tasks.ts';
import { automationsRoutes } from './agents/automations.ts';
import { computersRoutes } from './agents/computers.ts';
import { contextPacketsRoutes } from './agents/context-packets.ts';
import { plansRoutes } from './agents/plans.ts';
import { proposalsRoutes } from './agents/proposals.ts';
import type { Routes } from './call.ts';
import { chatQueueRoutes } from './chats/chat-queue.ts';
import { mainChatRoutes } from './chats/main-chat.ts';
import { memoryRoutes } from './chats/memory.ts';
import { productAiRoutes } from './chats/product-ai.ts';
import { contactsRoutes } from './library/contacts.ts';
import { filesRoutes } from './library/files.ts';
import { personsRoutes } from './library/persons.ts';
import { tagsRoutes } from './library/tags.ts';
import { todosRoutes } from './library/todos.ts';
import { eventsRoutes } from './sessions/events.ts';
import { liveSessionsRoutes } from './sessions/live-sessions.ts';
import { recordingTimelineRoutes } from './sessions/recording-timeline.ts';
import { sessionsRoutes } from './sessions/sessions.ts';
import { speakersRoutes } from './sessions/speakers.ts';
import { transcriptionsRoutes } from './sessions/transcriptions.ts';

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
