import { t } from '../../../catalogs/app-language.ts';

/** Something could not be done with an agent's output. The page shows the message as it is. */
export class OutputError extends Error {
  override name = 'OutputError';
}

export const notInConversation = () => new OutputError(t('files.made.not-in-conversation'));
export const notOnThisComputer = () => new OutputError(t('files.made.not-here'));
export const notAvailable = () => new OutputError(t('files.made.not-available'));
