/*
 * Shows an agent's mark, name, model and effort, and lets the user change the last two where there
 * is a choice. Model and effort are worked out once from the conversation's own values and its
 * defaults, and the same results feed the chip, its label and the menu. It keeps no state: a
 * choice goes out through `onChoose` and comes back in `conversation`.
 */
import type { AgentModel } from '../../../main/agents/computer/agents-status.ts';
import { dotted } from '../../../main/base/values/text.ts';
import type { AgentInfo, ContextUse } from '../../../main/conversation/threads/agent-info.ts';
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import { type ModelChange, resolveEffort, threadModel } from '../../conversation/models/model-choice.ts';
import { ModelMenu } from '../../conversation/models/model-menu.tsx';
import {
  effortLabel,
  effortShown,
  shortModelLabel,
  threadModelLabel,
} from '../../conversation/models/model-words.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { Popover } from '../../kit/layers/popover.tsx';
import { AgentMark } from '../../kit/marks/agent-mark.tsx';
import { t } from '../../kit/translator.ts';
import styles from './agent-chip.module.css';
import { ContextMeter } from './context-meter.tsx';

interface AgentChipProps {
  conversation: Pick<AgentInfo, 'provider' | 'model' | 'defaultModel' | 'effort' | 'defaultEffort'>;
  /** Those that the conversation's computer offers for its agent. */
  models?: readonly AgentModel[];
  context?: ContextUse;
  online: boolean;
  /**
   * Serves as the tooltip and accessible name of the plain chip, and begins both on the button.
   */
  where: string;
  onChoose: (change: ModelChange) => void;
  /** Opens the menu whenever it counts up. */
  openOn?: number;
}

/** Who works in a conversation, with which model and how hard, and the menu that changes that. */
export function AgentChip(props: AgentChipProps) {
  const { conversation, models = [], context, online, where, onChoose, openOn } = props;
  // `model` can be missing, for instance when no models are offered. The face then leaves out the
  // model and effort, and any model picked counts as a change.
  const inForce = threadModel(models, conversation.model, conversation.defaultModel);
  const { model } = inForce;
  // This is the effort in force, with the default filled in. It is for showing; whether a pick
  // changes anything is judged by `conversation.effort` instead.
  const effort = resolveEffort(model, conversation.effort, conversation.defaultEffort);
  const choice = dotted(threadModelLabel(inForce), effortShown(model, effort));
  // Shared by the plain chip and the menu button, so both look alike. `data-short` carries a
  // shorter wording of the same choice beside the full one.
  const face = (
    <>
      <span className={styles.mark} data-online={online}>
        <AgentMark provider={conversation.provider} size="md" />
      </span>
      <span className={styles.name}>{providerName(conversation.provider)}</span>
      {model && (
        <span
          className={styles.choice}
          data-short={dotted(shortModelLabel(model.label), effort && effortLabel(effort))}
        >
          <span>{choice}</span>
        </span>
      )}
    </>
  );

  // Without models or context a menu would have nothing to offer, so this is a plain labelled
  // group and not a button. Context alone is enough for a menu, which then holds just the meter,
  // with no rule or model list under it.
  if (models.length === 0 && !context)
    return (
      // biome-ignore lint/a11y/useSemanticElements: it holds no fields
      <span className={styles.chip} role="group" title={where} aria-label={where}>
        {face}
      </span>
    );

  // An effort that holds only by default is worth choosing: the default may change.
  const changesSomething = (change: ModelChange) =>
    'model' in change ? change.model !== model?.id : change.effort !== conversation.effort;
  const label = t('agent.model-effort');
  return (
    <Popover
      kind="menu"
      label={label}
      className={styles.menu}
      openOn={openOn}
      trigger={({ open, toggle }) => (
        <button
          type="button"
          className={styles.chip}
          title={dotted(where, label, choice)}
          aria-label={t('agent.model-effort-is', { choice: [where, choice].filter(Boolean).join(', ') })}
          aria-haspopup="menu"
          aria-expanded={open}
          onClick={toggle}
        >
          {face}
          <Icon name="chevronDown" className={styles.chevron} />
        </button>
      )}
    >
      {(close) => (
        <>
          <ContextMeter context={context} />
          {models.length > 0 && (
            <>
              <hr />
              <ModelMenu
                {...{ models, model, effort }}
                onChoose={(change) => {
                  // The menu closes even if the pick changes nothing. Picking the model in force
                  // sends nothing. Picking the default effort is sent if the conversation has no
                  // effort of its own, but not a second time once it is stored there.
                  close();
                  if (changesSomething(change)) onChoose(change);
                }}
              />
            </>
          )}
        </>
      )}
    </Popover>
  );
}

/**
 * A fixed chip: it has no menu, no model and no sign of being online, and so needs no props.
 */
export function TovraChip() {
  return (
    <span className={styles.chip}>
      <AgentMark provider="tovra" size="md" />
      <span className={styles.name}>{providerName('tovra')}</span>
    </span>
  );
}
