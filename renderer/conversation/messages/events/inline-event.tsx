import type { MouseEvent, ReactNode } from 'react';
import type { FollowNote } from '../../../../main/conversation/message/follow-line.ts';
import { useApi } from '../../../kit/api.tsx';
import { formatTime } from '../../../kit/formats/time.ts';
import { Icon } from '../../../kit/icons/icon.tsx';
import { t } from '../../../kit/translator.ts';
import { backgroundText, eventIcon, followText, followUrl, type InlineEventKind } from './event-words.ts';
import styles from './inline-event.module.css';

interface InlineEventProps {
  event: InlineEventKind;
  at?: string;
  /** It never reached the agent. */
  failure?: { text: string; control?: ReactNode };
}

/** One quiet row for something that happened to a thread while nobody wrote. */
export function InlineEvent({ event, at, failure }: InlineEventProps) {
  return (
    <div className={styles.event} data-failed={failure ? true : undefined}>
      <Icon name={failure ? 'warning' : eventIcon(event)} />
      <div className={styles.words}>
        <span>
          <Words event={event} />
        </span>
        {failure && (
          <span className={styles.failure} role="status">
            {failure.text} {failure.control}
          </span>
        )}
      </div>
      {at && <time dateTime={at}>{formatTime(at)}</time>}
    </div>
  );
}

function Words({ event }: { event: InlineEventKind }) {
  if (event.kind === 'follow') return <FollowWords note={event.note} />;
  if (event.kind === 'background') return backgroundText(event.note);
  return t(event.reset ? 'agent.event.limit-reset' : 'agent.event.limit-resume', { agent: event.agent });
}

function FollowWords({ note }: { note: FollowNote }) {
  const { app } = useApi();
  const pr = `#${note.pr}`;
  const words = followText(note, pr);
  const url = followUrl(note);
  const place = words.indexOf(pr);
  if (!url || place < 0) return words;

  const open = (event: MouseEvent) => {
    event.preventDefault();
    app.openExternal(url).catch(() => {});
  };
  return (
    <>
      {words.slice(0, place)}
      <a href={url} title={url} onClick={open} onAuxClick={(event) => event.preventDefault()}>
        {pr}
      </a>
      {words.slice(place + pr.length)}
    </>
  );
}
