/** How the user's data is reached from other AI apps, one guide for each. */
import { t } from '../../../kit/translator.ts';

interface Way {
  label: string;
  url: string;
}

export interface Guide {
  id: string;
  name: string;
  subtitle?: string;
  intro?: string;
  open?: Way;
  steps: readonly string[];
  /** The user pastes the server's address there. */
  pasteUrl: boolean;
  /** Something to ask, which shows that it works. */
  verify?: { prompt: string; try: Way };
}

/** The product's own server for other assistants. */
export const MCP_URL = 'https://mcp.noriva.example';
export const DOCS_URL = 'https://docs.noriva.example';

export const GUIDES: readonly Guide[] = [
  {
    id: 'chatgpt',
    name: 'ChatGPT',
    open: { label: t('other-apps.chatgpt.open'), url: 'https://chatgpt.com/plugins' },
    steps: [
      t('other-apps.chatgpt.steps.1'),
      t('other-apps.chatgpt.steps.2'),
      t('other-apps.chatgpt.steps.3'),
    ],
    pasteUrl: false,
    verify: {
      prompt: t('other-apps.chatgpt.prompt'),
      try: { label: t('other-apps.chatgpt.try'), url: 'https://chatgpt.com/' },
    },
  },
  {
    id: 'claude',
    name: 'Claude',
    open: { label: t('other-apps.claude.open'), url: 'https://claude.ai/directory/noriva' },
    steps: [t('other-apps.claude.steps.1'), t('other-apps.claude.steps.2'), t('other-apps.claude.steps.3')],
    pasteUrl: false,
    verify: {
      prompt: t('other-apps.claude.prompt'),
      try: { label: t('other-apps.claude.try'), url: 'https://claude.ai/new' },
    },
  },
  {
    id: 'gemini',
    name: 'Gemini',
    intro: t('other-apps.gemini.intro'),
    open: { label: t('other-apps.gemini.open'), url: 'https://gemini.google.com/apps' },
    steps: [
      t('other-apps.gemini.steps.1'),
      t('other-apps.gemini.steps.2'),
      t('other-apps.gemini.steps.3'),
      t('other-apps.gemini.steps.4'),
      t('other-apps.gemini.steps.5'),
    ],
    pasteUrl: true,
    verify: {
      prompt: t('other-apps.gemini.prompt'),
      try: { label: t('other-apps.gemini.try'), url: 'https://gemini.google.com/app' },
    },
  },
  {
    id: 'grok',
    name: 'Grok',
    open: { label: t('other-apps.grok.open'), url: 'https://grok.com/connectors' },
    steps: [
      t('other-apps.grok.steps.1'),
      t('other-apps.grok.steps.2'),
      t('other-apps.grok.steps.3'),
      t('other-apps.grok.steps.4'),
    ],
    pasteUrl: true,
    verify: {
      prompt: t('other-apps.grok.prompt'),
      try: { label: t('other-apps.grok.try'), url: 'https://grok.com/' },
    },
  },
  {
    id: 'other',
    name: t('other-apps.other.name'),
    subtitle: t('other-apps.other.subtitle'),
    intro: t('other-apps.other.intro'),
    steps: [t('other-apps.other.steps.1')],
    pasteUrl: true,
  },
];
