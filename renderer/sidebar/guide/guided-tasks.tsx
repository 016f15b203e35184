/** The card that leads a new user through the first things to try, and the checklist behind it. */
import type { LearnState } from '../../../main/shell/onboarding/learn-state.ts';
import { Button } from '../../kit/controls/button.tsx';
import { IconButton } from '../../kit/controls/icon-button.tsx';
import { onThis } from '../../kit/formats/device-wording.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { Popover } from '../../kit/layers/popover.tsx';
import { t } from '../../kit/translator.ts';
import { UsageRing } from '../../kit/usage/usage-ring.tsx';
import { FootButton } from '../blocks/foot-button.tsx';
import { placeAbove } from '../blocks/menu-places.ts';
import {
  type ComputerStep,
  type GuidedStep,
  guidedGroups,
  type Progress,
  progressOf,
} from './guided-steps.ts';
import styles from './guided-tasks.module.css';

interface GuidedTasksProps {
  state: LearnState;
  here: readonly ComputerStep[];
  /** Meeting notes can be taken. */
  meetings: boolean;
  onShow: (step: GuidedStep) => void;
  onDismiss: () => void;
}

export function GuidedTasks({ state, here, meetings, onShow, onDismiss }: GuidedTasksProps) {
  const groups = guidedGroups(meetings);
  const progress = progressOf(groups, [...state.done, ...here]);
  const { done, total, next } = progress;
  if (!next) return <AllSet onDismiss={onDismiss} />;

  const count = t('learn-desktop.count', { done: done.length, total });
  const upNext = t('learn-desktop.next', { step: stepName(next) });
  return (
    <div className={styles.card} data-raised>
      <Popover
        label={t('learn-desktop.menu-title')}
        className={styles.checklist}
        place={(card) => ({ left: Math.max(4, card.left - 6), ...placeAbove(card, 6, window) })}
        trigger={({ open, toggle }) => (
          <FootButton
            picture={<UsageRing calm percent={(100 * done.length) / total} />}
            name={`${t('learn-desktop.title')} · ${count}`}
            detail={upNext}
            title={upNext}
            aria-haspopup="dialog"
            aria-expanded={open}
            onClick={toggle}
          />
        )}
      >
        {(close) => (
          <>
            <div className={styles.head}>
              <h2>{t('learn-desktop.menu-title')}</h2>
              <span>{count}</span>
            </div>
            {groups.map(({ title, steps }) => (
              <div key={title} className={styles.group}>
                <h3>{onThis(t(title))}</h3>
                {steps.map((step) => (
                  <Step
                    key={step}
                    step={step}
                    progress={progress}
                    onShow={() => {
                      close();
                      onShow(step);
                    }}
                  />
                ))}
              </div>
            ))}
          </>
        )}
      </Popover>
      <IconButton icon="close" label={t('learn-desktop.close')} small onClick={onDismiss} />
    </div>
  );
}

function AllSet({ onDismiss }: { onDismiss: () => void }) {
  const detail = t('learn-desktop.all-set-detail');
  return (
    <div className={`${styles.card} ${styles.allSet}`} data-raised>
      <FootButton
        picture={<Icon name="circleDone" className={styles.done} />}
        name={t('learn-desktop.all-set')}
        detail={detail}
        title={detail}
        onClick={onDismiss}
      />
    </div>
  );
}

function Step({ step, progress, onShow }: { step: GuidedStep; progress: Progress; onShow: () => void }) {
  const isDone = progress.done.includes(step);
  const showMe = t('learn-desktop.show-me');
  return (
    <div className={styles.step} data-done={isDone || undefined}>
      <Icon name={isDone ? 'circleDone' : 'circle'} className={isDone ? styles.done : styles.open} />
      <p>
        {stepName(step)}
        {step === 'handOff' && !isDone && <small>{t('learn-desktop.hand-off-detail')}</small>}
      </p>
      {!isDone && (
        <Button
          size="small"
          kind={step === progress.next ? 'primary' : 'secondary'}
          aria-label={`${showMe}: ${stepName(step)}`}
          onClick={onShow}
        >
          {showMe}
        </Button>
      )}
    </div>
  );
}

function stepName(step: GuidedStep): string {
  return t(`learn-desktop.step.${step}`);
}
