/**
 * Holds the fixed catalogue of services that an account can connect, and the sections under which
 * they are shown. An offer belongs to a section when its category equals the section's name, and
 * its slug is the key under which the connections of an account are kept. The catalogue is the
 * same for every account; what differs between accounts is stored elsewhere.
 */
export interface ConnectorOffer {
  slug: string;
  name: string;
  category: string;
  isPopular?: boolean;
  /** The colour of its picture. */
  colour: string;
}

/**
 * The names must be spelled exactly like the categories below. An offer whose category matches
 * none of them is still found in the full list, but appears in no section.
 */
export const SECTIONS = [
  { id: 'email', name: 'Email' },
  { id: 'team-chat', name: 'Team Chat' },
  { id: 'documents', name: 'Documents' },
  { id: 'scheduling-&-booking', name: 'Scheduling & Booking' },
  { id: 'developer-tools', name: 'Developer Tools' },
  { id: 'crm', name: 'CRM' },
] as const;

const popular = true;

/**
 * The order counts: pages are cut from this list by place, and the popular offers and those of a
 * section keep it too. Each slug must be unique, since requests and stored connections name a
 * service by it alone. An offer without isPopular is simply left out of the popular ones.
 */
export const CONNECTORS: readonly ConnectorOffer[] = [
  { slug: 'gmail', name: 'Gmail', category: 'Email', isPopular: popular, colour: '#d64f41' },
  { slug: 'outlook', name: 'Outlook', category: 'Email', isPopular: popular, colour: '#1f6fc5' },
  { slug: 'slack', name: 'Slack', category: 'Team Chat', isPopular: popular, colour: '#6b2c6f' },
  { slug: 'microsoft_teams', name: 'Microsoft Teams', category: 'Team Chat', colour: '#5558af' },
  { slug: 'zoom', name: 'Zoom', category: 'Team Chat', colour: '#2d6ff0' },
  { slug: 'notion', name: 'Notion', category: 'Documents', isPopular: popular, colour: '#33332f' },
  { slug: 'googledrive', name: 'Google Drive', category: 'Documents', isPopular: popular, colour: '#23935a' },
  { slug: 'googledocs', name: 'Google Docs', category: 'Documents', colour: '#3c7ae0' },
  { slug: 'googlesheets', name: 'Google Sheets', category: 'Documents', colour: '#1f8f52' },
  { slug: 'dropbox', name: 'Dropbox', category: 'Documents', colour: '#1d5fe0' },
  { slug: 'figma', name: 'Figma', category: 'Documents', colour: '#a34fe0' },
  {
    slug: 'googlecalendar',
    name: 'Google Calendar',
    category: 'Scheduling & Booking',
    isPopular: popular,
    colour: '#3b78d8',
  },
  { slug: 'linear', name: 'Linear', category: 'Scheduling & Booking', isPopular: popular, colour: '#5763c9' },
  { slug: 'asana', name: 'Asana', category: 'Scheduling & Booking', colour: '#d6605d' },
  { slug: 'trello', name: 'Trello', category: 'Scheduling & Booking', colour: '#2a6bc2' },
  { slug: 'todoist', name: 'Todoist', category: 'Scheduling & Booking', colour: '#cf4238' },
  { slug: 'github', name: 'GitHub', category: 'Developer Tools', isPopular: popular, colour: '#2b3137' },
  { slug: 'gitlab', name: 'GitLab', category: 'Developer Tools', colour: '#d9572c' },
  { slug: 'jira', name: 'Jira', category: 'Developer Tools', colour: '#2361c9' },
  { slug: 'sentry', name: 'Sentry', category: 'Developer Tools', colour: '#45305f' },
  { slug: 'hubspot', name: 'HubSpot', category: 'CRM', colour: '#dd6a45' },
  { slug: 'salesforce', name: 'Salesforce', category: 'CRM', colour: '#2a8fd0' },
  { slug: 'intercom', name: 'Intercom', category: 'CRM', colour: '#2c63d6' },
  { slug: 'stripe', name: 'Stripe', category: 'CRM', colour: '#5f57d9' },
];
