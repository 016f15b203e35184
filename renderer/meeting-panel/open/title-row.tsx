/*
 * Draws the open panel's top row, with controls while the meeting runs and with just a title and
 * the fold button once it has ended. Pausing, opening, ending and folding are sent to the core as
 * actions, while the menu button changes the page's `more` store directly. The running title
 * follows the page's clock in a component of its own, so a tick doesn't redraw the buttons.
 */
import type { PanelEnding, PanelMeeting } from '../../../main/live/panel/panel-messages.ts';
import { useStore } from '../../kit/data/store.ts';
import { bridge, t } from '../bridge.ts';
import { Disc } from '../controls/disc.tsx';
import { MeetingDot } from '../controls/meeting-dot.tsx';
import { SmallButton } from '../controls/small-button.tsx';
import { page } from '../page.ts';
import { meetingTitle, runningTitle } from '../pill/pill-tooltip.ts';
import styles from './open-panel.module.css';

/**
 * The fold button's arrow points to the edge at which the panel stands.
 */
const TOWARDS = { left: 'chevronLeft', right: 'chevronRight', bottom: 'chevronDown' } as const;

interface TitleRowProps {
  meeting: PanelMeeting;
  openInNoriva: 'openNotes' | 'openTranscript';
}

export function TitleRow({ meeting, openInNoriva }: TitleRowProps) {
  const more = useStore(page.more);
  // The discard question, `confirm`, doesn't count as an open menu. Pressing the button then
  // replaces the question with the menu.
  const isMenuOpen = more === 'menu' || more === 'devices';
  // One word serves as both the action's name and the end of the label's catalog key.
  const toggle = meeting.paused ? 'resume' : 'pause';

  return (
    <header className={styles.titleRow}>
      <MeetingDot recording={!meeting.paused} />
      <RunningTitle meeting={meeting} />
      <Disc
        icon={meeting.paused ? 'playSolid' : 'pauseSolid'}
        label={t(`meeting-panel.${toggle}`)}
        onClick={() => bridge.act(toggle)}
      />
      <Disc
        icon="expand"
        label={t('meeting-panel.open-in-noriva')}
        onClick={() => bridge.act(openInNoriva)}
      />
      <Disc
        icon="menuDots"
        label={t('meeting-panel.more')}
        aria-haspopup="menu"
        aria-expanded={isMenuOpen}
        onClick={() => page.more.set(isMenuOpen ? undefined : 'menu')}
      />
      <SmallButton kind="primary" text="live-meeting.end" does="end" />
      <Fold />
    </header>
  );
}

export function EndedTitleRow({ meeting }: { meeting: NonNullable<PanelEnding['meeting']> }) {
  return (
    <header className={styles.titleRow}>
      <MeetingDot recording={false} />
      <Title text={meetingTitle(meeting, t)} />
      <Fold />
    </header>
  );
}

function RunningTitle({ meeting }: { meeting: PanelMeeting }) {
  return <Title text={runningTitle(meeting, t, useStore(page.time))} />;
}

/** The meeting's name and clock. Where there is too little room, the name gives way and the clock stays. */
function Title({ text }: { text: string }) {
  // "Zoom · 0:07" gives the name "Zoom" and the clock " · 0:07". The first group is greedy, so
  // just the last such part counts as the clock. Text without one is all name, and then it gets no
  // hover title either.
  const [, name = text, clock] = /^(.*)( · [\d:]+)$/.exec(text) ?? [];
  return (
    <h1 title={clock && name}>
      <span>{name}</span>
      {clock}
    </h1>
  );
}

function Fold() {
  const { edge } = useStore(page.shown);
  return <Disc icon={TOWARDS[edge]} label={t('meeting-panel.fold')} onClick={() => bridge.act('fold')} />;
}
