/**
 * Asking the product's AI about one meeting without leaving the call: a field, and then a card that the answer streams
 * into. Only the card that is shown takes answers. Drafts and files end with their meeting.
 */
import type { Translate } from '../../../catalogs/translator.ts';
import type { LiveAskAnswer } from '../../../main/live/ask/ask-answer.ts';
import type { PanelBridge } from '../../../main/live/panel/panel-bridge.ts';
import { MAX_QUESTION } from '../../../main/live/panel/panel-messages.ts';
import { createStore } from '../../kit/data/store.ts';
import { createAskFiles } from './ask-files.ts';

export interface AskCard extends Omit<LiveAskAnswer, 'meetingId'> {
  notes: 'not' | 'adding' | 'added';
}

export type AskStage = { stage: 'idle' | 'field'; card?: undefined } | { stage: 'card'; card: AskCard };

interface PanelAskDeps {
  meetingId: string;
  bridge: Pick<PanelBridge, 'act' | 'meeting' | 'pathFor'>;
  t: Translate;
  newId: () => string;
}

const THINKING = { text: '', status: 'thinking', error: undefined } as const;

export type PanelAsk = ReturnType<typeof createPanelAsk>;

export function createPanelAsk({ meetingId, bridge, t, newId }: PanelAskDeps) {
  const shown = createStore<AskStage>({ stage: 'idle' });
  /** Of the question, or of the follow-up: only one of their fields is there at a time. */
  const draft = createStore('');
  const files = createAskFiles(bridge.pathFor, t);

  const stage = () => shown.get().stage;
  const hasQuestion = (text = draft.get()) => text.trim() !== '' || files.hasAny();

  /** The panel is wide whenever Ask isn't idle. */
  function show(next: AskStage): void {
    const wasWide = stage() !== 'idle';
    shown.set(next);
    if (wasWide !== (next.stage !== 'idle')) bridge.act(wasWide ? 'askNarrow' : 'askWide');
  }

  const showCard = (card: AskCard) => show({ stage: 'card', card });

  /** Answers whether its field is done with. */
  function askQuestion(text: string): boolean {
    const typed = draft.get();
    // Whoever has written on by then asks anew.
    if (files.awaited(() => draft.get() === typed && askQuestion(text))) return true;
    const question = text.trim();
    if (!hasQuestion(question)) return false;
    // The core would drop it without a word, and the card would think for ever.
    if (question.length > MAX_QUESTION) {
      files.note(t('meeting-panel.question-too-long', { max: MAX_QUESTION }));
      return false;
    }
    const requestId = newId();
    const taken = files.take();
    draft.set('');
    bridge.meeting({ type: 'ask', meetingId, requestId, question, files: taken.map(({ send }) => send) });
    const names = taken.map(({ name }) => name).join(', ');
    showCard({ requestId, question: question || names, notes: 'not', ...THINKING });
    return true;
  }

  return {
    shown,
    draft,
    files,
    hasQuestion,
    askQuestion,

    openField(): void {
      if (stage() === 'idle') show({ stage: 'field' });
    },

    /** Its text and files wait for the next time. */
    dropField(): void {
      if (stage() === 'field') show({ stage: 'idle' });
    },

    closeAsk(): void {
      files.take();
      draft.set('');
      show({ stage: 'idle' });
    },

    receive({ requestId, text, status, error }: LiveAskAnswer): void {
      const { card } = shown.get();
      if (card?.requestId !== requestId || card.status === 'done') return;
      showCard({ ...card, text, status, error: status === 'failed' ? error : undefined });
    },

    /** The core still has the files of that request. */
    retry(): void {
      const { card } = shown.get();
      if (card?.status !== 'failed') return;
      bridge.meeting({
        type: 'ask',
        meetingId,
        requestId: card.requestId,
        question: card.question,
        files: [],
      });
      showCard({ ...card, ...THINKING });
    },

    addToNotes(): void {
      const { card } = shown.get();
      if (card?.status !== 'done' || card.notes !== 'not') return;
      bridge.meeting({ type: 'askAddToNotes', meetingId, requestId: card.requestId });
      showCard({ ...card, notes: 'adding' });
    },

    confirmAdded(requestId: string, ok: boolean): void {
      const { card } = shown.get();
      if (card?.requestId === requestId && card.notes === 'adding')
        showCard({ ...card, notes: ok ? 'added' : 'not' });
    },

    openBeside: () => bridge.meeting({ type: 'askOpen', meetingId }),
  };
}
