/** The last exchange of a conversation, for which a next message is suggested. */
export interface SuggestionInput {
  kind: 'agent' | 'noriva';
  turnId: string;
  lastUserMessage: string;
  reply: string;
}
