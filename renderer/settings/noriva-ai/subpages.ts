import { t } from '../../kit/translator.ts';

export type NorivaAiSubpage = 'catalog' | 'memory' | 'voice' | 'other-apps';

export const SUBPAGE_TITLE: Readonly<Record<NorivaAiSubpage, string>> = {
  catalog: t('noriva-ai.connectors'),
  memory: t('noriva-ai.memory.title'),
  voice: t('noriva-ai.voice.title'),
  'other-apps': t('noriva-ai.other-apps.title'),
};
