import { memo } from 'react';
import { runsOf } from './look-runs.ts';
import { LookSpan } from './look-span.tsx';

/** Words with the looks that they had in the composer, so that a message reads the same once it is sent. */
export const TypedWords = memo(function TypedWords({ text }: { text: string }) {
  return runsOf(text, () => false).map(({ at, ...run }) =>
    run.look === 'text' ? run.text : <LookSpan key={at} {...run} />,
  );
});
