import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { useApi } from '../../kit/api.tsx';
import { TextField } from '../../kit/controls/text-field.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { t } from '../../kit/translator.ts';

/** Asks who does the to-do, if not the user. */
export function NotMine({ todoId, onDone }: { todoId: string; onDone: () => void }) {
  const { library } = useApi();
  const [error, setError] = useState<string>();
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current?.focus(), []);

  function press(event: KeyboardEvent<HTMLInputElement>) {
    if (event.nativeEvent.isComposing) return;
    const name = event.currentTarget.value.trim();
    if (event.key === 'Escape') {
      event.preventDefault();
      onDone();
    } else if (event.key === 'Enter' && name) {
      event.preventDefault();
      library.setTodoOwner(todoId, { kind: 'name', name }).then(onDone, (failure) => {
        setError(failureText(failure, t('proposals.refused.failed')));
      });
    }
  }

  return (
    <div>
      <TextField ref={field} label={t('proposals.who.name-label')} onKeyDown={press} />
      {error && <InlineError>{error}</InlineError>}
    </div>
  );
}
