import { Icon } from '../../kit/icons/icon.tsx';
import type { PictureName } from '../../kit/icons/icons.ts';
import gmail from './logos/gmail.svg';
import googlecalendar from './logos/google-calendar.svg';
import notion from './logos/notion.svg';
import slack from './logos/slack.svg';
import type { Suggestion } from './suggestions.ts';

/** Packed with the application: the start screen shows them before the connectors' catalog is known. */
const CONNECTOR_LOGOS = { gmail, googlecalendar, slack, notion };

const CONNECTOR_APPS: Partial<Record<string, keyof typeof CONNECTOR_LOGOS>> = {
  'follow-up-emails': 'gmail',
  'prep-upcoming-meetings': 'googlecalendar',
  'action-items-to-calendar': 'googlecalendar',
  'share-summary-to-slack': 'slack',
  'save-notes-to-notion': 'notion',
};

/** By capability, or by the id of a question about a session. */
const ICONS: Partial<Record<string, PictureName>> = {
  documents: 'document',
  'scheduled-tasks': 'scheduled',
  'what-did-i-miss': 'noriva',
  'get-unstuck': 'sparkles',
  'last-10-minutes': 'clock',
};

export function SuggestionMark({ suggestion: { id, capability } }: { suggestion: Suggestion }) {
  const app = CONNECTOR_APPS[id];
  if (app) return <img src={CONNECTOR_LOGOS[app]} alt="" draggable={false} />;
  return <Icon name={ICONS[capability ?? id] ?? 'sessions'} />;
}
