/*
 * Lists the requests to connect and sends the user's yes or no for each. The buttons go through
 * the shared answering state, which decides when they are locked and whether the error below the
 * list shows. The component removes no row itself: an answered request stays, locked, until its
 * parent passes a list without it.
 */
import type { Contact } from '../../main/library/people/contact.ts';
import { useApi } from '../kit/api.tsx';
import { Button } from '../kit/controls/button.tsx';
import { InlineError } from '../kit/feedback/inline-error.tsx';
import { Avatar } from '../kit/marks/avatar.tsx';
import { t } from '../kit/translator.ts';
import styles from './notifications-bell.module.css';
import { useAnswering } from './use-answering.ts';

/** Who would like to be connected with the user. */
export function ContactRequests({ requests }: { requests: readonly Contact[] }) {
  const { contacts } = useApi();
  // One state serves the whole list: while one reply is on its way the buttons of all requests are
  // locked, and a failure shows once, below them.
  const { isLocked, failed, answer } = useAnswering();
  return (
    <>
      <h4>{t('requests.contacts.section')}</h4>
      {requests.map(({ contactUserId, name, email, message }) => {
        // Takes the decision first and returns the click handler, so nothing is sent while
        // drawing. The contact's user id is also the key that stays locked after success.
        const reply = (accept: boolean) => () =>
          answer(contactUserId, () => contacts.answer(contactUserId, accept));
        return (
          <article key={contactUserId} className={styles.request}>
            <Avatar name={name} />
            <div>
              <strong>{name}</strong>
              {email && <small>{email}</small>}
              {message && <p>{message}</p>}
              <div className={styles.answers}>
                <Button
                  size="small"
                  aria-label={t('requests.contacts.decline-a11y', { name })}
                  disabled={isLocked(contactUserId)}
                  onClick={reply(false)}
                >
                  {t('requests.decline')}
                </Button>
                <Button
                  kind="primary"
                  size="small"
                  aria-label={t('requests.contacts.accept-a11y', { name })}
                  disabled={isLocked(contactUserId)}
                  onClick={reply(true)}
                >
                  {t('requests.accept')}
                </Button>
              </div>
            </div>
          </article>
        );
      })}
      <p className={styles.note}>{t('requests.contacts.footnote')}</p>
      {failed && <InlineError>{t('requests.contacts.failed')}</InlineError>}
    </>
  );
}
