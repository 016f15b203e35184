/**
 * The sheet for a new automation closes before the back end has answered. What was typed into it is kept when the
 * answer is no: the sheet comes back with it at once, or, when its screen was left or it is busy with another
 * automation, the next time it is opened.
 */
import { useState } from 'react';
import type { AutomationInput, AutomationTask } from '../../../../main/agents/automations/automation.ts';
import type { Automations } from '../use-automations.ts';

export interface RefusedAutomation {
  input: AutomationInput;
  reason: string;
}

let refusedAutomations = new Set<RefusedAutomation>();

/** A new set, so that a refusal that is still on its way doesn't reach the next account. */
export function forgetRefusedAutomations() {
  refusedAutomations = new Set();
}

export function useAdding(automations: Automations, onMade: (task: AutomationTask) => void) {
  const [sheet, setSheet] = useState<{ refused?: RefusedAutomation }>();

  function open() {
    const [refused] = refusedAutomations;
    setSheet((shown) => shown ?? { refused });
  }

  function onClose() {
    if (sheet?.refused) refusedAutomations.delete(sheet.refused);
    automations.dismiss();
    setSheet(undefined);
  }

  async function onSave(input: AutomationInput) {
    const kept = refusedAutomations;
    const { made, refusal } = await automations.create(input, automations.tasks.data);
    if (made) return onMade(made);
    // It may have been made all the same, and would be made twice by somebody who doesn't see it.
    automations.tasks.reload();
    if (!refusal) return;
    kept.add({ input, reason: refusal });
    open();
  }

  const { openAutomations } = automations;
  return { open, sheet: sheet && { ...sheet, openAutomations, onClose, onSave } };
}
