/*
 * Puts a connector problem into words by filling one shared translated sentence with that
 * problem's own title and description.
 */
import { t } from '../../kit/translator.ts';

export type ConnectorProblem = 'rename-error' | 'disconnect-error' | 'auth-error' | 'auth-incomplete';

export function problemWords(problem: ConnectorProblem): string {
  return t('connectors.problem', {
    title: t(`connectors.${problem}-title`),
    description: t(`connectors.${problem}-description`),
  });
}
