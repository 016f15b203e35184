/** The product AI's turn in a chat, as the chat's stored row tells it. */
export interface NorivaTurn {
  taskId: string;
  status: 'running' | 'stopping' | 'completed' | 'failed' | 'stopped';
  startedAt: string;
  finishedAt?: string;
  /** The turn waits for the user. */
  needsYou?: true;
  error?: { retryable: boolean };
}

/** The turn that runs now, known from this computer or from the stored row. */
export interface ActiveTurn {
  taskId?: string;
  startedAt: string;
  message?: string;
  /** Said into the ring. */
  ring?: true;
  stopping?: true;
}
