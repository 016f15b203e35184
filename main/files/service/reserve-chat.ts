import { t } from '../../../catalogs/app-language.ts';
import { AuthRequiredError } from '../../account/sign-in/sign-in-errors.ts';

/** A first message's files need their chat before the message is sent. Its failure is shown beside them. */
export function chatReservation(createChat: (key: string) => Promise<string>, newKey: () => string) {
  return (key = newKey()): Promise<string> =>
    createChat(key).catch((cause) => {
      throw new Error(t(cause instanceof AuthRequiredError ? 'errors.sign-in-ended' : 'errors.unreachable'), {
        cause,
      });
    });
}
