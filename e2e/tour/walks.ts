/**
 * Every place that the application has, in walks that each begin on a new computer. A new screen adds its stops to a
 * walk in `stops/`; a new walk gets a line here and its test in `inspections/`.
 */
import type { Stop } from './stop.ts';
import { AROUND_A_THREAD } from './stops/around-a-thread.ts';
import { AUTOMATIONS } from './stops/automations.ts';
import { CHANGES } from './stops/changes.ts';
import { CHAT } from './stops/chat.ts';
import { CHAT_CARDS } from './stops/chat-cards.ts';
import { DICTATION_BAR } from './stops/dictation-bar.ts';
import { FIELD } from './stops/field.ts';
import { FILES } from './stops/files.ts';
import { FIRST_RUN } from './stops/first-run.ts';
import { HEARING_AND_FINDING } from './stops/hearing-and-finding.ts';
import { MAIN_WINDOW } from './stops/main-window.ts';
import { MEETING_PANEL } from './stops/meeting-panel.ts';
import { MENTIONS } from './stops/mentions.ts';
import { PLAN_APPROVALS, PLANS } from './stops/plans.ts';
import { PROPOSALS } from './stops/proposals.ts';
import { ROOMS } from './stops/rooms.ts';
import { SESSIONS } from './stops/sessions.ts';
import { SETTINGS } from './stops/settings.ts';
import { SETTINGS_ASSISTANT } from './stops/settings-assistant.ts';
import { SETTINGS_OWN } from './stops/settings-own.ts';
import { SIDEBAR } from './stops/sidebar.ts';
import { SIGN_IN } from './stops/sign-in.ts';
import { THREAD_STATES } from './stops/thread-states.ts';
import { TODO_DETAILS } from './stops/todo-details.ts';
import { TODOS } from './stops/todos.ts';
import { TURN } from './stops/turn.ts';

export const WALKS: Stop[][] = [
  [...SIGN_IN, ...MAIN_WINDOW],
  FIRST_RUN,
  DICTATION_BAR,
  MEETING_PANEL,
  SIDEBAR,
  FIELD,
  MENTIONS,
  TURN,
  CHANGES,
  AROUND_A_THREAD,
  THREAD_STATES,
  CHAT,
  CHAT_CARDS,
  ROOMS,
  PLANS,
  PLAN_APPROVALS,
  PROPOSALS,
  AUTOMATIONS,
  FILES,
  SESSIONS,
  HEARING_AND_FINDING,
  [...SETTINGS_OWN, ...SETTINGS, ...SETTINGS_ASSISTANT],
  [...TODO_DETAILS, ...TODOS],
];
