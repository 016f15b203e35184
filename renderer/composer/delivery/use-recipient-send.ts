import { useEffect } from 'react';
import { useApi } from '../../kit/api.tsx';
import type { CarriedItem } from '../draft/carried-item.ts';
import { createDraftStates, useDraftState } from '../draft/use-draft-state.ts';
import { useGroupChatOn } from '../recipients/group-chat.ts';
import type { MentionSetup } from '../recipients/mention-setup.ts';
import type { Recipient } from '../recipients/recipient.ts';
import { sendToRecipients } from './send-to-recipients.ts';

interface RecipientSendOptions {
  setup: MentionSetup | undefined;
  key: string;
  addressed: readonly Recipient[];
  delivered?: (items: readonly CarriedItem[]) => void;
}

export interface RecipientSend {
  /** Answers whether every recipient got the message. `onDispatch` is told once, as it leaves. */
  send: (
    words: string,
    to?: readonly Recipient[],
    items?: readonly CarriedItem[],
    onDispatch?: () => void,
  ) => Promise<boolean>;
  saving: boolean;
  /** Why the last send didn't reach everyone. */
  error?: string;
  dismissError: () => void;
}

const sends = createDraftStates(false);
const failures = createDraftStates<string | undefined>(undefined);

/** A composer's sends to other threads, and how the last one went. */
export function useRecipientSend({ setup, key, addressed, delivered }: RecipientSendOptions): RecipientSend {
  const { agents } = useApi();
  const groupChat = useGroupChatOn();
  const [saving, setSaving] = useDraftState(sends, key);
  const [error, setError] = useDraftState(failures, key);

  const unaddressed = addressed.length === 0;
  useEffect(() => {
    if (unaddressed && error !== undefined) setError(undefined);
  }, [unaddressed, error, setError]);

  const send: RecipientSend['send'] = async (words, to = addressed, items = [], onDispatch = undefined) => {
    if (!setup || saving) return false;
    setSaving(true);
    setError(undefined);
    try {
      const result = await sendToRecipients(
        { setup, key, groupChat, openSession: agents.openComputerSession },
        { words, to, items, onDispatch },
      );
      setError(result.error);
      if (result.sent && items.length > 0) delivered?.(items);
      return result.sent;
    } finally {
      setSaving(false);
    }
  };

  return { send, saving, error, dismissError: () => setError(undefined) };
}
