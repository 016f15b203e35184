import { useState } from 'react';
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
  const shown = own ? own.rating : (target.rating ?? null);

  async function save(rating: ReplyFeedback) {
    setOwn({ rating });
    const failure = await saveRating(library, target, shown, rating);
    if (failure) setOwn({ rating: failure.backTo, failed: true });
  }

  function press(rating: 'up' | 'down') {
    const isTakenBack = shown?.rating === rating;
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
          onSend={(details) => save({ rating: 'down', ...details })}
          onClose={() => setAsking(false)}
        />
      )}
    </>
  );
}
