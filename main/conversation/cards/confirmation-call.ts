import { recordOf, trimmedText } from '../../base/values/stored-values.ts';

/** The call with which the Agent Development Kit asks the user to confirm another call. */
export const CONFIRMATION_CALL = 'adk_request_confirmation';

/** The id of the call that a confirmation asks about; none for any other call. */
export function confirmationTarget(name: unknown, args: unknown): string | undefined {
  if (name !== CONFIRMATION_CALL) return undefined;
  return trimmedText(recordOf(recordOf(args).originalFunctionCall).id);
}

export function approvalOf(response: unknown): 'approved' | 'declined' {
  return recordOf(response).confirmed === false ? 'declined' : 'approved';
}

/** Whether a response only says that the call waits for the user. */
export function waitsForUser(response: unknown): boolean {
  const { status } = recordOf(response);
  return status === 'asked' || status === 'approval_required';
}
