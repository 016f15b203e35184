import { Button } from '../../../kit/controls/button.tsx';
import { t } from '../../../kit/translator.ts';
import { Row, RowButton } from '../../rows/row.tsx';
import { Rows, Section } from '../../rows/section.tsx';

interface RelationshipSuggestionProps {
  suggestion: string;
  /** Where guesses aren't made any more, one that was kept can only be taken away. */
  asks: boolean;
  onAnswer: (accept: boolean) => void;
}

/** How the product AI thinks that the user knows somebody. */
export function RelationshipSuggestion({ suggestion, asks, onAnswer }: RelationshipSuggestionProps) {
  if (!asks)
    return (
      <Section label={t('people.suggestion.saved-label')}>
        <Rows>
          <Row title={t('people.suggestion.saved')}>
            <RowButton onClick={() => onAnswer(false)}>{t('common.remove')}</RowButton>
          </Row>
        </Rows>
      </Section>
    );
  return (
    <Section label={t('people.suggestion.label')}>
      <Rows>
        <Row title={t('people.suggestion.question', { relationship: suggestion })}>
          <RowButton onClick={() => onAnswer(false)}>{t('people.suggestion.no')}</RowButton>
          <Button kind="primary" size="small" onClick={() => onAnswer(true)}>
            {t('people.suggestion.yes')}
          </Button>
        </Row>
      </Rows>
    </Section>
  );
}
