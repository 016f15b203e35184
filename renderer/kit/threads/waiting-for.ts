import { t } from '../translator.ts';

/** What work says whose computer is away. */
export function waitingFor(computer?: string): string {
  return computer ? t('work.waiting-for', { computer }) : t('work.waiting-computer');
}
