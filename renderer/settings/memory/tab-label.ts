import type { MemoryView } from '../../../main/library/settings/ai-memory.ts';
import { t } from '../../kit/translator.ts';

export const TAB_LABEL: Readonly<Record<MemoryView, string>> = {
  about: t('memory.about'),
  recent: t('memory.recent'),
};
