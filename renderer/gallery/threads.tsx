/*
 * Shows the head lines of a conversation, the stages of a recording, and connector logos and
 * marks, each as a row of variants side by side. The variants come from small tables and from the
 * helper about, which fills in what they have in common. The two logo specimens bring their own
 * bridge, because what a picture does depends on how the bridge answers; the others need none.
 */
import type { ConnectorCatalog } from '../../main/library/connectors/connectors.ts';
import type { Processing } from '../../main/library/records/library-session.ts';
import { ApiProvider } from '../kit/api.tsx';
import { ConnectorLogo } from '../kit/connectors/connector-logo.tsx';
import { ConnectorMarks } from '../kit/connectors/connector-marks.tsx';
import { AboutLine, ParentLine, ThreadBack } from '../kit/detail-head/thread-back.tsx';
import { type About, aboutBack, backTo } from '../kit/detail-head/way-back.ts';
import { processingCopy } from '../kit/sessions/processing-copy.ts';
import { t } from '../kit/translator.ts';
import { bridgeWith } from './frame/bridge.ts';
import type { Specimens } from './frame/groups.ts';
import { LOGO } from './frame/logo.ts';
import { words } from './frame/words.ts';
import styles from './threads.module.css';

const nothing = () => {};
/**
 * What is passed as more is spread last, so it adds to or replaces the defaults:
 * about('automation', { schedule: '09:00' }) keeps the shared title and handler and gains a
 * schedule.
 */
const about = (kind: About['item']['kind'], more?: Partial<About>): About => ({
  item: { kind, title: words.title },
  onShow: nothing,
  ...more,
});

function WaysBack() {
  return (
    <div className={styles.bars}>
      <ThreadBack back={backTo(t('settings.pane.todos'), nothing)} title={words.title} />
      <ThreadBack
        back={aboutBack(about('session', { live: true }))}
        title={words.longTitle}
        where="12:04"
        folder="harbour"
      />
      <ThreadBack back={aboutBack(about('automation', { schedule: '09:00' }))} />
      <ParentLine parent={{ label: words.title, onBack: nothing }} title={words.longTitle} />
      <ParentLine parent={{ label: words.longTitle, onBack: nothing }} />
    </div>
  );
}

function AboutLines() {
  return (
    <div className={styles.bars}>
      <AboutLine about={about('todo')} />
      <AboutLine about={about('automation')} />
      <AboutLine about={about('automation', { schedule: '09:00' })} />
      <AboutLine about={about('session', { live: true })} />
      <AboutLine about={{ item: { kind: 'file', title: words.longTitle }, onShow: nothing }} />
    </div>
  );
}

/**
 * The last three share a stage and differ only in their reason, so each needs an entry to have its
 * words seen.
 */
const STAGES: Processing[] = [
  { stage: 'live' },
  { stage: 'uploading' },
  { stage: 'upload_failed' },
  { stage: 'waiting' },
  { stage: 'transcribing' },
  { stage: 'writing_notes' },
  { stage: 'failed', reason: 'limit' },
  { stage: 'failed', reason: 'too_large' },
  { stage: 'failed', reason: 'generic' },
];

/**
 * The detail serves as React's key, so two stages with the same detail would clash. The copy may
 * be undefined, hence the optional reads.
 */
function Stages() {
  return (
    <dl className={styles.stages}>
      {STAGES.map(processingCopy).map((copy) => (
        <div key={copy?.detail}>
          <dt>{copy?.label}</dt>
          <dd>{copy?.detail}</dd>
          <dd>{copy?.action}</dd>
        </div>
      ))}
    </dl>
  );
}

/** With a picture, with none, with one that can't be drawn, and with one that never comes. */
function Logos() {
  // The keys are the logo addresses used below. 'late' is left out on purpose of the lookup: it
  // has no entry, so its request stays open.
  const pictures: Record<string, unknown> = { sound: LOGO, broken: 'data:image/png;base64,AAAA' };
  // The promise is only made when the table has no picture, and it never settles, which holds a
  // logo in its waiting state for as long as one looks at it. Answering undefined would end the
  // wait instead.
  const logo = (url: unknown) => pictures[String(url)] ?? new Promise(() => {});
  return (
    <ApiProvider api={bridgeWith({ 'connectors.logo': logo })}>
      {([20, 30, 40] as const).map((size) => (
        <div key={size} className={styles.logos}>
          {['sound', '', 'broken', 'late'].map((logoUrl) => (
            <ConnectorLogo key={logoUrl} connector={{ name: 'calendar', logoUrl }} size={size} />
          ))}
        </div>
      ))}
    </ApiProvider>
  );
}

/**
 * All three are connected, but notes has no logo address, so a mark with a picture and one without
 * can stand together.
 */
const CATALOG: ConnectorCatalog = {
  popular: [],
  sections: [],
  connectors: ['calendar', 'mail', 'notes'].map((name) => ({
    slug: name,
    name,
    logoUrl: name === 'notes' ? '' : 'sound',
    categories: [],
    connection: { state: 'connected', accounts: [] },
  })),
};

/**
 * The slug calendar is in the catalog, NOTES_SEARCH starts with the name of another entry in
 * capitals, and unknown resembles none of them. The bridge gives the same logo for any address.
 */
function Marks() {
  const answers = {
    'connectors.logo': () => LOGO,
    'connectors.catalog': () => CATALOG,
    'cache.get': () => null,
  };
  return (
    <ApiProvider api={bridgeWith(answers)}>
      <ConnectorMarks slugs={['calendar']} tools={['NOTES_SEARCH', 'unknown']} />
    </ApiProvider>
  );
}

export const specimens: Specimens = {
  'Ways back': WaysBack,
  'What a conversation is about': AboutLines,
  'What happens to a recording': Stages,
  'Connector logos': Logos,
  'What a step used': Marks,
};
