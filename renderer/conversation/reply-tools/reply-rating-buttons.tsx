/*
 * Lets the user rate a reply and shows the choice before it is stored. A press saves the bare
 * rating at once, and thumbs down also opens a sheet whose details go out as a second save. If a
 * save fails, the buttons return to the rating that `saveRating` gives back, and lost details are
 * kept to fill the sheet at the next try.
 */
import { useState } from 'react';
import type { ReplyRating } from '../../../main/conversation/events/reply-rating.ts';
import { useApi } from '../../kit/api.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { t } from '../../kit/translator.ts';
import { CoreFeedbackVisible } from './measuring/measured-result.tsx';
import { type RatingTarget, type ReplyFeedback, saveRating } from './rating-writes.ts';
import { WhatWentWrongSheet } from './what-went-wrong-sheet.tsx';

/** Thumbs up and down. A second click takes the rating back. */
export function ReplyRatingButtons({ target }: { target: RatingTarget }) {
  const { library } = useApi();
  const [own, setOwn] = useState<{ rating: ReplyFeedback; failed?: true }>();
  const [asking, setAsking] = useState(false);
  /** What was written about it and couldn't be saved, for the next try. */
  const [unsaved, setUnsaved] = useState<ReplyRating>();
  // A `null` within `own` is a rating taken back and has to win over `target.rating`, so `own`
  // itself is tested.
  const shown = own ? own.rating : (target.rating ?? null);

  async function save(rating: ReplyFeedback) {
    setOwn({ rating });
    const failure = await saveRating(library, target, shown, rating);
    // Also the way out for a failed write that a newer one overtook: the buttons stay as the newer
    // one set them.
    if (!failure) return;
    setOwn({ rating: failure.backTo, failed: true });
    // A bare press carries no `allowReview`, so this picks out the ratings that came with details.
    if (rating && rating.allowReview !== undefined) setUnsaved(rating);
  }

  function press(rating: 'up' | 'down') {
    // With details left to save, thumbs down opens the sheet again instead of taking the rating
    // back.
    const isTriedAgain = rating === 'down' && unsaved !== undefined;
    const isTakenBack = shown?.rating === rating && !isTriedAgain;
    if (!isTriedAgain) setUnsaved(undefined);
    save(isTakenBack ? null : { rating });
    setAsking(rating === 'down' && !isTakenBack);
  }

  return (
    <>
      <CoreFeedbackVisible resultId={target.taskId}>
        <IconButton
          small
          icon="thumbsUp"
          label={t('chat.feedback.good')}
          pressed={shown?.rating === 'up'}
          onClick={() => press('up')}
        />
        <IconButton
          small
          icon="thumbsDown"
          label={t('chat.feedback.bad')}
          pressed={shown?.rating === 'down'}
          onClick={() => press('down')}
        />
      </CoreFeedbackVisible>
      {own?.failed && <InlineError>{t('chat.feedback.save-failed')}</InlineError>}
      {asking && (
        <WhatWentWrongSheet
          begun={unsaved}
          onSend={(details) => save({ rating: 'down', ...details })}
          onClose={() => {
            // The sheet sends before it closes, but a failed save sets `unsaved` only after its
            // await, so clearing it here doesn't lose those details.
            setAsking(false);
            setUnsaved(undefined);
          }}
        />
      )}
    </>
  );
}
