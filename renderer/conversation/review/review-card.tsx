/*
 * Draws a settled card with a caption, the title that `reviewTitle` makes of the target, and the
 * folder's label. It is built from its props alone and offers nothing to click, so it can be drawn
 * again at any time.
 */
import type { ReviewTarget } from '../../../main/conversation/events/review-target.ts';
import { Card, CardHead } from '../../kit/cards/card.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import styles from './review.module.css';
import { reviewTitle } from './review-targets.ts';

/** The user's side of a review: what was asked to be looked at. */
export function ReviewCard({ target, folder }: { target: ReviewTarget; folder?: string }) {
  const title = (
    <>
      <span className={styles.kind}>{t('agent.review.caption')}</span> {reviewTitle(target)}
    </>
  );
  return (
    <Card tone="settled">
      <CardHead mark={<Icon name="checkCheck" />} title={title}>
        {folder}
      </CardHead>
    </Card>
  );
}
