import { useEffect } from 'react';
import { useApi } from '../../kit/api.tsx';
import { createDraftStates, useDraftState } from '../draft/use-draft-state.ts';
import { useGroupChatOn } from '../recipients/group-chat.ts';
import type { MentionSetup } from '../recipients/mention-setup.ts';
import type { Recipient } from '../recipients/recipient.ts';
import { type AddressedMessage, sendToRecipients } from './send-to-recipients.ts';

export interface RecipientSend {
  /** Answers whether every recipient got the message. */
  send: (message: AddressedMessage) => Promise<boolean>;
  saving: boolean;
  /** Why the last send didn't reach everyone. */
  error?: string;
  dismissError: () => void;
}

const sends = createDraftStates(false);
const failures = createDraftStates<string | undefined>(undefined);

/** A composer's sends to other threads, and how the last one went. */
export function useRecipientSend(
  setup: MentionSetup | undefined,
  key: string,
  addressed: readonly Recipient[],
): RecipientSend {
  const { agents } = useApi();
  const groupChat = useGroupChatOn();
  const [saving, setSaving] = useDraftState(sends, key);
  const [error, setError] = useDraftState(failures, key);

  const unaddressed = addressed.length === 0;
  useEffect(() => {
    if (unaddressed && error !== undefined) setError(undefined);
  }, [unaddressed, error, setError]);

  async function send(message: AddressedMessage) {
    if (!setup || saving) return false;
    setSaving(true);
    setError(undefined);
    try {
      const sender = { setup, key, groupChat, openSession: agents.openComputerSession };
      const result = await sendToRecipients(sender, message);
      setError(result.error);
      return result.sent;
    } finally {
      setSaving(false);
    }
  }

  return { send, saving, error, dismissError: () => setError(undefined) };
}
