/** Something could not be done with an agent's output. The page shows the message as it is. */
export class OutputError extends Error {
  override name = 'OutputError';
}

export const notInConversation = () => new OutputError("This file isn't in this conversation.");
export const notOnThisComputer = () => new OutputError("This file isn't on this computer.");
export const notAvailable = () => new OutputError("This file isn't available on this computer.");
