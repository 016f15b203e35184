import { useState } from 'react';
import { SpeechLine } from '../../kit/feedback/speech-line.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { markCaughtUp } from '../../kit/live/live-meeting.ts';
import { t } from '../../kit/translator.ts';
import styles from './chat-start.module.css';
import { SuggestionMark } from './suggestion-mark.tsx';
import { type Suggestion, sampleSuggestions, sessionSuggestions } from './suggestions.ts';

interface ChatStartProps {
  scheduledTasks: boolean;
  /** The message is about a session, which may be the live meeting. */
  session: boolean;
  live: boolean;
  /** The user has missed some of that meeting. */
  missed: boolean;
  onSend: (text: string) => void;
  /** Sends a question about the session. */
  onAsk: (text: string) => void;
}

const MISSED = 'what-did-i-miss';

/** An empty chat's invitation, with a few things to ask. It fills the room above the composer. */
export function ChatStart({ scheduledTasks, session, live, missed, onSend, onAsk }: ChatStartProps) {
  const [sampled] = useState(() => sampleSuggestions(scheduledTasks));
  const catchUp = live && missed ? [{ id: MISSED, text: t('live-meeting.what-did-i-miss') }] : [];
  const suggestions = session ? [...catchUp, ...sessionSuggestions(live)] : sampled;

  function pick({ id, text }: Suggestion) {
    if (!session) return onSend(text);
    onAsk(text);
    if (id === MISSED) markCaughtUp();
  }

  return (
    <div className={styles.start}>
      <div className={styles.line}>
        <SpeechLine>
          <Icon name="norivaRing" />
        </SpeechLine>
      </div>
      <p>{t(live ? 'chat.start-meeting' : 'chat.start')}</p>
      <fieldset className={styles.suggestions} aria-label={t('chat.suggestions')}>
        {suggestions.map((suggestion) => (
          <button key={suggestion.id} type="button" onClick={() => pick(suggestion)}>
            <SuggestionMark suggestion={suggestion} />
            {suggestion.text}
          </button>
        ))}
      </fieldset>
    </div>
  );
}
