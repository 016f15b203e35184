/** What a conversation that needs the user says and offers, in the tray and in the needs-you list alike. */
import { useLayoutEffect, useRef, useState } from 'react';
import type { AgentConversationRow } from '../../../../main/conversation/threads/conversation-row.ts';
import { AskWords, Decide } from '../../../conversation/requests/decide.tsx';
import { optionOf } from '../../../conversation/requests/request-rules.ts';
import { Button } from '../../../kit/controls/button.tsx';
import { askOf, askStatus, needsText, reviewLabel } from '../rules/row-words.ts';
import styles from './needs-actions.module.css';

export function NeedsWords({ row, list = false }: { row: AgentConversationRow; list?: boolean }) {
  const ask = askOf(row);
  if (!ask) return needsText(row);
  return ask.command ? <AskWords {...ask} /> : askStatus(ask, list);
}

/** Nobody is to allow for good what they can't read: where that answer's label would be cut, the row leads to the card. */
export function NeedsActions({ row, onOpen }: { row: AgentConversationRow; onOpen: () => void }) {
  const ask = askOf(row);
  const always = ask?.command ? optionOf(ask.request, 'allow_rule') : undefined;
  const { element, fits } = useFits(always?.label);
  return (
    <span className={styles.actions}>
      {always && (
        <span ref={element} className={styles.measure} aria-hidden="true">
          {always.label}
        </span>
      )}
      {ask?.command && fits ? (
        <Decide key={ask.request.id} row={row} request={ask.request} always={always} />
      ) : (
        <Button size="small" onClick={onOpen}>
          {reviewLabel(ask?.request)}
        </Button>
      )}
    </span>
  );
}

/** Whether the element that shows this text is wide enough for it, known before it is first painted. */
function useFits(text: string | undefined) {
  const element = useRef<HTMLSpanElement>(null);
  const [cut, setCut] = useState<string>();
  useLayoutEffect(() => {
    const shown = element.current;
    if (!shown) return;
    const measure = () => setCut(shown.scrollWidth > shown.clientWidth ? text : undefined);
    measure();
    const sizes = new ResizeObserver(measure);
    sizes.observe(shown);
    return () => sizes.disconnect();
  }, [text]);
  return { element, fits: text === undefined || text !== cut };
}
