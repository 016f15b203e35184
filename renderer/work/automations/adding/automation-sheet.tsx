import { useEffect, useEffectEvent, useState } from 'react';
import {
  type AutomationInput,
  PROMPT_MAX,
  TITLE_MAX,
} from '../../../../main/agents/automations/automation.ts';
import { Button } from '../../../kit/controls/button.tsx';
import { TextArea, writeOn } from '../../../kit/controls/text-area.tsx';
import { TextField } from '../../../kit/controls/text-field.tsx';
import { SETTING_READS } from '../../../kit/data/setting-reads.ts';
import { useSettingRead } from '../../../kit/data/use-cached.ts';
import { InlineError } from '../../../kit/feedback/inline-error.tsx';
import { FormSheet } from '../../../kit/layers/form-sheet.tsx';
import { SheetButtons } from '../../../kit/layers/sheet.tsx';
import { isCommandKey } from '../../../kit/platform.ts';
import { t } from '../../../kit/translator.ts';
import { defaultTitle, MAX_OPEN_AUTOMATIONS } from '../automation-records.ts';
import { ScheduleChips } from '../schedule/schedule-chips.tsx';
import {
  isPastTiming,
  nextHourDraft,
  type Repeat,
  type ScheduleDraft,
  timingOf,
} from '../schedule/schedule-draft.ts';
import { deviceZone } from '../schedule/wall-clock.ts';
import styles from './automation-sheet.module.css';
import type { UnmadeAutomation } from './use-adding.ts';

export interface AutomationSheetProps {
  preset?: 'after-session';
  openAutomations: number;
  /** What it begins with: empty, or to be finished, or to be mended and sent again. */
  begun: UnmadeAutomation;
  /** Gets every change. */
  onWrite: (written: UnmadeAutomation) => void;
  onClose: () => void;
  onSave: (input: AutomationInput, written: UnmadeAutomation) => void;
}

export function AutomationSheet(props: AutomationSheetProps) {
  const { preset, openAutomations, begun, onWrite, onClose, onSave } = props;
  const [timezone] = useState(deviceZone);
  const [start] = useState(() => begun.schedule ?? firstDraft(props, timezone));
  const [written, setWritten] = useState(begun);
  const { prompt: instructions, title = '' } = written.input;
  const draft = written.schedule ?? start;

  function write(changed: Partial<UnmadeAutomation>) {
    const next = { ...written, ...changed };
    setWritten(next);
    onWrite(next);
  }

  const prompt = instructions.trim();
  const isReady = prompt !== '' && !isPastTiming(draft, start, timezone, false);

  function save() {
    const timing = timingOf(draft);
    if (!isReady || !timing) return;
    const input = { prompt, ...(title.trim() && { title: title.trim() }), timezone, ...timing };
    onClose();
    onSave(input, { ...written, schedule: draft });
  }
  useCommandEnter(save);

  return (
    <FormSheet title={t('automations.new')} close={onClose}>
      {begun.reason && <InlineError>{begun.reason}</InlineError>}
      <div className={styles.instructions}>
        <TextArea
          label={t('automations.instructions')}
          placeholder={t('automations.instructions-placeholder')}
          rows={4}
          maxLength={PROMPT_MAX}
          ref={writeOn}
          value={instructions}
          onChange={(event) => write({ input: { prompt: event.target.value, title } })}
        />
      </div>
      <fieldset className={styles.runs}>
        <legend className={styles.caption}>{t('automations.runs-when')}</legend>
        <ScheduleChips
          draft={draft}
          start={start}
          zone={timezone}
          preset={preset}
          openAutomations={openAutomations}
          onChange={(changed) => write({ schedule: { ...draft, ...changed } })}
        />
      </fieldset>
      <div>
        <p className={styles.caption} aria-hidden>
          {t('automations.title-label')}
        </p>
        <TextField
          label={t('automations.title-label')}
          placeholder={defaultTitle(instructions) || undefined}
          maxLength={TITLE_MAX}
          value={title}
          onChange={(event) => write({ input: { prompt: instructions, title: event.target.value } })}
        />
      </div>
      <WhatToExpect repeat={draft.repeat} />
      <SheetButtons>
        <Button onClick={onClose}>{t('common.cancel')}</Button>
        <Button kind="primary" disabled={!isReady} onClick={save}>
          {t('automations.create')}
        </Button>
      </SheetButtons>
    </FormSheet>
  );
}

function firstDraft({ preset, openAutomations }: AutomationSheetProps, zone: string): ScheduleDraft {
  const draft = nextHourDraft(zone);
  return preset && openAutomations < MAX_OPEN_AUTOMATIONS ? { ...draft, repeat: preset } : draft;
}

function WhatToExpect({ repeat }: { repeat: Repeat }) {
  const mode = useSettingRead(SETTING_READS.approvals).data;
  const results =
    repeat === 'after-session'
      ? t('automations.results.after-session')
      : t('automations.results.notification');
  return <p className={styles.note}>{mode ? `${results} ${approvalWords(mode)}` : results}</p>;
}

function approvalWords(mode: string): string {
  if (mode === 'bypass') return t('automations.approval.bypass');
  if (mode === 'critical_only') return t('automations.approval.critical-only');
  return t('automations.approval.ask-irreversible');
}

/** Wherever the focus is. */
function useCommandEnter(pressed: () => void) {
  const pressedNow = useEffectEvent(pressed);
  useEffect(() => {
    const press = (event: KeyboardEvent) => {
      if (event.key !== 'Enter' || !isCommandKey(event) || event.isComposing) return;
      event.preventDefault();
      // A key that is held would send a refused automation again each time it comes back.
      if (!event.repeat) pressedNow();
    };
    window.addEventListener('keydown', press);
    return () => window.removeEventListener('keydown', press);
  }, []);
}
