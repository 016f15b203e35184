/** A failure of the chat whose message is for the user, in the language of the interface. */
export class ChatError extends Error {
  override name = 'ChatError';
}
