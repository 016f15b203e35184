/*
 * Looks up the translated name of the section that settings were opened from, taking noriva if
 * none is given.
 */
import type { RouteSection } from '../../../main/shell/windows/window-tabs.ts';
import { t } from '../../kit/translator.ts';

/**
 * The Record type demands words for every section. Here ring shares those of noriva.
 */
const BACK_TO: Readonly<Record<RouteSection, string>> = {
  noriva: t('settings.pane.noriva-ai'),
  sessions: t('settings.pane.sessions'),
  todos: t('settings.pane.todos'),
  files: t('settings.pane.files'),
  automations: t('automations.title'),
  dictation: t('settings.pane.dictation'),
  ring: t('settings.pane.noriva-ai'),
};

/** The section that settings lead back to. */
export function backTo(from: RouteSection = 'noriva'): string {
  return BACK_TO[from];
}
