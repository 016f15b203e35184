import { type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { Button } from '../../../kit/controls/button.tsx';
import { Markdown } from '../../../kit/markdown/markdown.tsx';
import { t } from '../../../kit/translator.ts';
import { boundAnswer, sixthLineBottom } from './answer-bounds.ts';
import styles from './clipped-answer.module.css';

interface ClippedAnswerProps {
  text: string;
  onOpen?: () => void;
  lead?: ReactNode;
}

/** The first lines of an answer that stands whole somewhere else. */
export function ClippedAnswer({ text, onOpen, lead }: ClippedAnswerProps) {
  const { shown, cut } = useMemo(() => boundAnswer(text), [text]);
  const content = useRef<HTMLDivElement>(null);
  const [cap, setCap] = useState<number>();

  // What is measured lies inside what is capped: it keeps its full height, and changes with width and fonts alone.
  // biome-ignore lint/correctness/useExhaustiveDependencies: other words may break into other lines at the same height
  useLayoutEffect(() => {
    const element = content.current;
    if (!element) return;
    const measure = () => setCap(sixthLineBottom(element));
    const sizes = new ResizeObserver(measure);
    measure();
    sizes.observe(element);
    return () => sizes.disconnect();
  }, [shown]);

  const overflows = cap !== undefined;
  return (
    <div className={styles.clipped}>
      <div className={styles.preview} style={{ maxHeight: cap }} data-overflows={overflows || undefined}>
        <div ref={content}>
          {lead}
          <Markdown source={shown} kind="chat" />
        </div>
      </div>
      {onOpen && (overflows || cut) && (
        <Button kind="link" size="small" onClick={onOpen}>
          {t('chat.open-full-answer')}
        </Button>
      )}
    </div>
  );
}
