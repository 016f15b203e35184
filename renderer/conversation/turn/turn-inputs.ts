import type { ReactNode } from 'react';
import type { AgentAnswer, AgentRequest } from '../../../main/conversation/events/agent-request.ts';
import type { ShownMessage } from '../../composer/replies/reply-target.ts';
import type { ResultRange } from '../reply-tools/measuring/answer-parts.ts';
import type { RatingTarget } from '../reply-tools/rating-writes.ts';
import type { ModifyPlan } from '../requests/request-actions.tsx';
import type { OnOpenFile, OutputsLink } from '../steps/step-links.ts';
import type { OnUndo } from '../steps/undo-store.ts';
import type { ShownTurn } from './rules/shown-turn.ts';
import type { TurnControl } from './status/turn-controls.ts';
import type { TurnDevice } from './status/turn-presentation.ts';

/** What a screen tells the turn view. What it leaves out isn't drawn. */
export interface TurnInputs {
  turn: ShownTurn;

  /** The worker's name, where it isn't its provider's. */
  name?: string;
  /** The thread's title, shown with the name. */
  title?: string;
  /** A short word after the name. */
  tag?: string;
  headless?: boolean;

  /** The name of the turn's computer, when that isn't this one. */
  elsewhere?: string;
  device?: TurnDevice;
  /** It answers a message that the user didn't write. */
  guest?: boolean;
  onControl?: (control: TurnControl) => void;
  /** About the conversation's background tasks, at the end of the live line. */
  backgroundLine?: ReactNode;

  onAnswer?: (request: AgentRequest, answer: AgentAnswer) => Promise<unknown>;
  modify?: ModifyPlan;
  /** The screen shows the request's card itself. */
  requestElsewhere?: boolean;

  onOpenChanges?: () => void;
  outputs?: OutputsLink;
  onRevealOutside?: () => void;
  onOpenFile?: OnOpenFile;
  onUndo?: OnUndo;
  /** Its steps fold away once it has completed. The product AI's always do. */
  foldSteps?: boolean;

  /** Stands before the first words. */
  mention?: ReactNode;
  /** What stands for a thread that the words name, by its id. */
  threads?: { readonly [threadId: string]: ReactNode };
  /** The turn is drawn away from its conversation, where its full answer can be opened. */
  remote?: { onOpen?: () => void };

  after?: ReactNode;
  rate?: RatingTarget;
  reply?: ShownMessage;
  /** The message's read receipts. */
  status?: ReactNode;
  /** By which a quote finds it. */
  messageId?: string;

  coreResultId?: string;
  coreResultVersion?: string;
  coreResultReady?: boolean;
  coreResultRanges?: readonly ResultRange[];
}
