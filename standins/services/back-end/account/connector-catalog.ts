export interface ConnectorOffer {
  slug: string;
  name: string;
  category: string;
  isPopular?: boolean;
  /** The colour of its picture. */
  colour: string;
}

export const SECTIONS = [
  { id: 'communication', name: 'Communication' },
  { id: 'documents', name: 'Documents' },
  { id: 'planning', name: 'Planning' },
  { id: 'development', name: 'Development' },
  { id: 'customers', name: 'Customers' },
] as const;

const popular = true;

export const CONNECTORS: readonly ConnectorOffer[] = [
  { slug: 'gmail', name: 'Gmail', category: 'Communication', isPopular: popular, colour: '#d64f41' },
  { slug: 'outlook', name: 'Outlook', category: 'Communication', isPopular: popular, colour: '#1f6fc5' },
  { slug: 'slack', name: 'Slack', category: 'Communication', isPopular: popular, colour: '#6b2c6f' },
  { slug: 'microsoft_teams', name: 'Microsoft Teams', category: 'Communication', colour: '#5558af' },
  { slug: 'zoom', name: 'Zoom', category: 'Communication', colour: '#2d6ff0' },
  { slug: 'notion', name: 'Notion', category: 'Documents', isPopular: popular, colour: '#33332f' },
  { slug: 'googledrive', name: 'Google Drive', category: 'Documents', isPopular: popular, colour: '#23935a' },
  { slug: 'googledocs', name: 'Google Docs', category: 'Documents', colour: '#3c7ae0' },
  { slug: 'googlesheets', name: 'Google Sheets', category: 'Documents', colour: '#1f8f52' },
  { slug: 'dropbox', name: 'Dropbox', category: 'Documents', colour: '#1d5fe0' },
  { slug: 'figma', name: 'Figma', category: 'Documents', colour: '#a34fe0' },
  {
    slug: 'googlecalendar',
    name: 'Google Calendar',
    category: 'Planning',
    isPopular: popular,
    colour: '#3b78d8',
  },
  { slug: 'linear', name: 'Linear', category: 'Planning', isPopular: popular, colour: '#5763c9' },
  { slug: 'asana', name: 'Asana', category: 'Planning', colour: '#d6605d' },
  { slug: 'trello', name: 'Trello', category: 'Planning', colour: '#2a6bc2' },
  { slug: 'todoist', name: 'Todoist', category: 'Planning', colour: '#cf4238' },
  { slug: 'github', name: 'GitHub', category: 'Development', isPopular: popular, colour: '#2b3137' },
  { slug: 'gitlab', name: 'GitLab', category: 'Development', colour: '#d9572c' },
  { slug: 'jira', name: 'Jira', category: 'Development', colour: '#2361c9' },
  { slug: 'sentry', name: 'Sentry', category: 'Development', colour: '#45305f' },
  { slug: 'hubspot', name: 'HubSpot', category: 'Customers', colour: '#dd6a45' },
  { slug: 'salesforce', name: 'Salesforce', category: 'Customers', colour: '#2a8fd0' },
  { slug: 'intercom', name: 'Intercom', category: 'Customers', colour: '#2c63d6' },
  { slug: 'stripe', name: 'Stripe', category: 'Customers', colour: '#5f57d9' },
];
