export interface SearchHit {
  id: string;
  kind: 'session' | 'chat' | 'conversation' | 'file' | 'dictation';
  targetId: string;
  title: string;
  /** The words around the match, or what else tells the hit apart; may be empty. */
  snippet: string;
  /** ISO time. Hits are listed by it, newest first. */
  createdAt: string;
}
