import { account } from './account.ts';
import { activity } from './activity.ts';
import { agents } from './agents.ts';
import { app } from './app.ts';
import { auth } from './auth.ts';
import { automations } from './automations.ts';
import { cache } from './cache.ts';
import { chat } from './chat.ts';
import { connectors } from './connectors.ts';
import { contacts } from './contacts.ts';
import { conversation } from './conversation.ts';
import { core } from './core.ts';
import { coreUsage } from './core-usage.ts';
import { dictation } from './dictation.ts';
import { drafts } from './drafts.ts';
import { experiments } from './experiments.ts';
import { files } from './files.ts';
import { general } from './general.ts';
import { layout } from './layout.ts';
import { learn } from './learn.ts';
import { library } from './library.ts';
import { liveMeeting } from './live-meeting.ts';
import { needsYou } from './needs-you.ts';
import { people } from './people.ts';
import { places } from './places.ts';
import { presence } from './presence.ts';
import { productAnalytics } from './product-analytics.ts';
import { reportProblem } from './report-problem.ts';
import { suggestions } from './suggestions.ts';
import { threadOrder } from './thread-order.ts';
import { todoSettings } from './todo-settings.ts';
import { voice } from './voice.ts';
import { weeklyLetter } from './weekly-letter.ts';
import { whatsNew } from './whats-new.ts';
import { window } from './window.ts';

/** Every request a page may make, by family. The channel of an operation is its path: "auth.getState". */
export const IpcInvoke = {
  productAnalytics,
  coreUsage,
  auth,
  library,
  files,
  chat,
  core,
  liveMeeting,
  agents,
  experiments,
  needsYou,
  presence,
  conversation,
  automations,
  connectors,
  places,
  weeklyLetter,
  suggestions,
  whatsNew,
  people,
  voice,
  contacts,
  todoSettings,
  cache,
  drafts,
  account,
  activity,
  layout,
  window,
  dictation,
  learn,
  threadOrder,
  general,
  reportProblem,
  app,
};
