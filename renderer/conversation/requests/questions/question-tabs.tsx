import type { RequestQuestion } from '../../../../main/conversation/events/agent-request.ts';
import { Icon } from '../../../kit/icons/icon.tsx';
import styles from './questions.module.css';

interface QuestionTabsProps {
  questions: readonly RequestQuestion[];
  shown: number;
  /** The id of the element that shows the question. */
  panel: string;
  isAnswered: (question: RequestQuestion) => boolean;
  onShow: (place: number) => void;
}

export function QuestionTabs({ questions, shown, panel, isAnswered, onShow }: QuestionTabsProps) {
  return (
    <div role="tablist" className={styles.tabs}>
      {questions.map((question, place) => (
        <button
          key={question.id}
          type="button"
          role="tab"
          aria-selected={place === shown}
          aria-controls={panel}
          aria-label={question.header.trim() || String(place + 1)}
          onClick={() => onShow(place)}
        >
          <span className={styles.number}>{isAnswered(question) ? <Icon name="check" /> : place + 1}</span>
          {question.header.trim()}
        </button>
      ))}
    </div>
  );
}
