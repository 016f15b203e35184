import { useEffect, useEffectEvent, useState } from 'react';
import type { SessionRun } from '../../../../main/agents/automations/automation.ts';
import { Button } from '../../../kit/controls/button.tsx';
import { t } from '../../../kit/translator.ts';
import { describeRun } from '../automation-words.ts';
import { AutomationInspector, type OpenRunChat } from '../inspector/automation-inspector.tsx';
import { InspectorFrame } from '../inspector/inspector-frame.tsx';
import { OutcomeLine } from '../inspector/outcome-line.tsx';
import { useInspecting } from '../inspector/use-inspecting.ts';
import { useAutomations } from '../use-automations.ts';
import styles from './session-automation-pane.module.css';

interface SessionAutomationPaneProps {
  /** As it was when it was opened. */
  run: SessionRun;
  onClose: () => void;
  /** A tab has a close button of its own. */
  inTab: boolean;
  onOpenPage: (id: string) => void;
  onOpenChat: OpenRunChat;
}

/** The automation behind a run, beside the session that it ran on. */
export function SessionAutomationPane({
  run,
  onClose,
  inTab,
  onOpenPage,
  onOpenChat,
}: SessionAutomationPaneProps) {
  const automations = useAutomations();
  const { started, propsFor } = useInspecting(automations);
  const task = automations.shown?.find(({ id }) => id === run.taskId);

  // Only once the back end has agreed, or its refusal would have no place to be seen. And from an effect: by then
  // another pane may stand here, which must stay.
  const [isDeleted, setDeleted] = useState(false);
  const closeNow = useEffectEvent(onClose);
  useEffect(() => {
    if (isDeleted) closeNow();
  }, [isDeleted]);

  const ownClose = inTab ? undefined : onClose;
  const banner = (
    <p className={styles.banner} role="status">
      {t('automations.session-run', { state: describeRun(run) })}
    </p>
  );

  if (!task) {
    // A deletion that is on its way may still be refused.
    const isGone = automations.tasks.data?.every(({ id }) => id !== run.taskId);
    return (
      <InspectorFrame label={run.title} heading={<h2>{run.title}</h2>} onClose={ownClose}>
        {banner}
        {isGone && <p className={styles.gone}>{t('automations.gone')}</p>}
      </InspectorFrame>
    );
  }
  return (
    <AutomationInspector
      key={task.id}
      {...propsFor(task)}
      onDelete={() => automations.remove(task).then(setDeleted)}
      onOpenChat={onOpenChat}
      onClose={ownClose}
      banner={banner}
    >
      <OutcomeLine started={started} problem={automations.problem} />
      <footer className={styles.foot}>
        <Button kind="quiet" size="small" onClick={() => onOpenPage(task.id)}>
          {t('automations.open-page')}
        </Button>
      </footer>
    </AutomationInspector>
  );
}
