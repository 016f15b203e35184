import type { ReactNode } from 'react';
import type { HandoffBrief } from '../../../main/library/transcript/handoff.ts';
import { t } from '../../kit/translator.ts';
import styles from './brief.module.css';

type Line = HandoffBrief['limits'][number];

interface BriefSectionsProps {
  brief: HandoffBrief;
  /** What stands at the end of each fact and limit. */
  afterLine?: (line: Line) => ReactNode;
}

/** Those parts of a brief that hold something. */
export function BriefSections({ brief, afterLine }: BriefSectionsProps) {
  const { goal, done, facts, limits, previous, reportBack } = brief;
  return (
    <dl>
      {goal && (
        <Section title={t('work.brief.goal')} note={t('work.brief.words')}>
          “{goal}”
        </Section>
      )}
      {done && <Section title={t('work.brief.done')}>{done}</Section>}
      {facts.length > 0 && (
        <Section title={t('work.brief.facts-title')} note={t('work.brief.facts-note')}>
          <Lines lines={facts} afterLine={afterLine} />
        </Section>
      )}
      {limits.length > 0 && (
        <Section title={t('work.brief.limits-title')}>
          <Lines lines={limits} afterLine={afterLine} />
        </Section>
      )}
      {previous && (
        <Section
          title={t('work.brief.previous-title')}
          note={t('work.brief.previous-note', { agent: previous.agent })}
        >
          {previous.text}
        </Section>
      )}
      {reportBack && <Section title={t('work.brief.report')}>{reportBack}</Section>}
    </dl>
  );
}

function Section({ title, note, children }: { title: string; note?: string; children: ReactNode }) {
  return (
    <div>
      <dt>
        {title} {note && <small>{note}</small>}
      </dt>
      <dd>{children}</dd>
    </div>
  );
}

function Lines({ lines, afterLine }: { lines: readonly Line[] } & Pick<BriefSectionsProps, 'afterLine'>) {
  return (
    <ul className={styles.lines}>
      {lines.map((line) => (
        <li key={line.id}>
          <span className={styles.text}>
            {line.chip && <span className={styles.chip}>{line.chip}</span>} {line.text}
          </span>
          {afterLine?.(line)}
        </li>
      ))}
    </ul>
  );
}
