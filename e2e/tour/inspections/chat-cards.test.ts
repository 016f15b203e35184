/*
 * Hands the stops in CHAT_CARDS to the shared inspection test.
 */
import { inspect } from '../inspection.ts';
import { CHAT_CARDS } from '../stops/chat-cards.ts';

inspect(CHAT_CARDS);
