import type { ReactNode } from 'react';
import type { MemoryPart } from '../../../main/library/settings/ai-memory.ts';
import { Markdown } from '../../kit/markdown/markdown.tsx';
import styles from './memory.module.css';
import { visibleMemory } from './memory-text.ts';

interface PassageProps {
  part: MemoryPart;
  /** What can be done with it. */
  children?: ReactNode;
}

export function Passage({ part: { content, source }, children }: PassageProps) {
  return (
    <div className={styles.passage}>
      <div>
        <Markdown kind="note" source={visibleMemory(content)} />
        {source?.title && <small>{source.title}</small>}
      </div>
      {children}
    </div>
  );
}
