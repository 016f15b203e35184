/** A shortcut, and the recorder that takes another from the keyboard. */
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { useExpiring } from '../../kit/page/use-expiring.ts';
import { isWindows } from '../../kit/platform.ts';
import { t } from '../../kit/translator.ts';
import { Row } from '../rows/row.tsx';
import type { KeyRecorder, Platform, RecorderOutcome } from './key-recorder.ts';
import styles from './key-row.module.css';
import { problemText } from './problem-text.ts';

export const platform: Platform = isWindows ? 'win32' : 'darwin';

/** How long it is said why a key couldn't be cleared. */
const REFUSAL_MS = 6000;

interface KeyRowProps<Value> {
  title: string;
  detail: ReactNode;
  /** How to record. */
  hint: string;
  /** The key that is set. */
  current: string | null;
  /** It isn't the key that the shortcut has from the start. */
  changed: boolean;
  createRecorder: (platform: Platform) => KeyRecorder<Value>;
  /** A key that can't be pressed on every keyboard, to be taken with a click. */
  offer?: { name: string; value: Value; label: string };
  /** Keeps the keys that are pressed here from doing what they otherwise do. */
  pause: (paused: boolean) => void;
  /** Writes a key, or none; answers why it was refused. */
  onTake: (value: Value | null, label: string) => Promise<string | undefined>;
  onReset: () => void;
}

export function KeyRow<Value>(props: KeyRowProps<Value>) {
  const { title, detail, hint, current, changed, offer, onTake, onReset } = props;
  const { recording, blocked, start, stop, take } = useRecording(props);
  const [refused, setRefused] = useExpiring<string>(REFUSAL_MS);
  const key = useRef<HTMLButtonElement>(null);

  // Both buttons go once they are pressed: the next keys are for the one that stays.
  function reset() {
    key.current?.focus();
    setRefused();
    onReset();
  }

  async function clear() {
    key.current?.focus();
    setRefused(await onTake(null, ''));
  }

  const refusal = recording ? blocked?.text : refused;
  const line = refusal === undefined ? recording ? hint : detail : <Refusal>{refusal}</Refusal>;
  const shown = recording
    ? (blocked?.label ?? t('settings.shortcuts.recording'))
    : (current ?? t('settings.shortcuts.record'));

  // What is recorded is part of the name: whoever speaks to the computer says what they see.
  const name = recording
    ? t('todos.property', { name: title, value: shown })
    : current === null
      ? t('settings.shortcuts.key-label-empty', { title })
      : t('settings.shortcuts.key-label', { title, key: current });

  return (
    <Row title={title} detail={line}>
      {recording && offer && (
        // The key button keeps the focus: losing it would end the recording.
        <Button
          kind="quiet"
          size="small"
          onMouseDown={(event) => event.preventDefault()}
          onClick={() => take(offer.value, offer.label)}
        >
          {offer.name}
        </Button>
      )}
      {!recording && changed && (
        <Button
          kind="quiet"
          size="small"
          aria-label={t('settings.shortcuts.reset-label', { title })}
          onClick={reset}
        >
          {t('settings.shortcuts.reset')}
        </Button>
      )}
      <button
        ref={key}
        type="button"
        className={styles.key}
        data-state={refusal !== undefined ? 'refused' : recording ? 'recording' : undefined}
        data-empty={(!recording && current === null) || undefined}
        aria-label={name}
        onClick={() => {
          setRefused();
          start();
        }}
        onBlur={stop}
      >
        {shown}
      </button>
      {!recording && current !== null && (
        <IconButton
          small
          icon="close"
          label={t('settings.shortcuts.clear-label', { title })}
          onClick={clear}
        />
      )}
    </Row>
  );
}

/** A key that is always the same. */
export function FixedKey({ label, children }: { label: string; children: string }) {
  return (
    <span className={styles.fixed} role="img" aria-label={label}>
      {children}
    </span>
  );
}

function Refusal({ children }: { children: string }) {
  return (
    <span className={styles.refusal} role="alert">
      {children}
    </span>
  );
}

/** One recording. What is answered late belongs to the one that asked. */
type Session = object;

function useRecording<Value>({ createRecorder, pause, onTake }: KeyRowProps<Value>) {
  const [session, setSession] = useState<Session>();
  const [blocked, setBlocked] = useState<{ label: string; text: string }>();
  const now = useRef<Session>(undefined);

  function begin(next: Session | undefined) {
    now.current = next;
    setSession(next);
    setBlocked(undefined);
  }

  async function take(value: Value | null, label: string) {
    const asked = now.current;
    const text = await onTake(value, label);
    const isAsked = now.current === asked;
    if (isAsked && text === undefined) return begin(undefined);
    // With every write the core lets the shortcuts work again.
    if (now.current) pause(true);
    if (isAsked && text !== undefined) setBlocked({ label, text });
  }

  const heard = useEffectEvent((outcome: RecorderOutcome<Value> | undefined) => {
    if (outcome?.kind === 'escape') begin(undefined);
    else if (outcome?.kind === 'clear') take(null, '');
    else if (outcome?.kind === 'key') take(outcome.value, outcome.label);
    else if (outcome?.kind === 'refused')
      setBlocked({ label: outcome.label, text: problemText(outcome.fault, outcome.label, platform) });
  });
  const pauseNow = useEffectEvent((paused: boolean) => pause(paused));
  const newRecorder = useEffectEvent(() => createRecorder(platform));

  useEffect(() => {
    if (!session) return;
    now.current = session;
    const recorder = newRecorder();
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    // Before every other element: the keys are for the recorder alone.
    const down = (event: KeyboardEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      heard(recorder.down(event));
    };
    const up = (event: KeyboardEvent) => {
      event.preventDefault();
      heard(recorder.up(event));
    };
    window.addEventListener('keydown', down, options);
    window.addEventListener('keyup', up, options);
    pauseNow(true);
    return () => {
      listening.abort();
      // The row may go while it records: an answer that comes later must not pause them again.
      if (now.current === session) now.current = undefined;
      // However it ended: a write that failed may not have let the shortcuts work again.
      pauseNow(false);
    };
  }, [session]);

  return {
    recording: session !== undefined,
    blocked,
    start() {
      if (!now.current) begin({});
    },
    stop() {
      if (now.current) begin(undefined);
    },
    take,
  };
}
