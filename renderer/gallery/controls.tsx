import { useState } from 'react';
import { AgentMark, type MarkedProvider } from '../kit/agent-mark.tsx';
import { AskNorivaButton } from '../kit/ask-noriva-button.tsx';
import { type AskItem, AskPaneContext } from '../kit/ask-pane.ts';
import { Avatar } from '../kit/avatar.tsx';
import { Button } from '../kit/button.tsx';
import { Checkbox } from '../kit/checkbox.tsx';
import { DetailActions } from '../kit/detail-actions.tsx';
import { Dot, WorkingDot } from '../kit/dot.tsx';
import { FilterChips } from '../kit/filter-chips.tsx';
import { IconButton } from '../kit/icon-button.tsx';
import { InlineError } from '../kit/inline-error.tsx';
import { Kbd } from '../kit/kbd.tsx';
import { LiveRing } from '../kit/live-ring.tsx';
import { NeedsYouCount } from '../kit/needs-you-count.tsx';
import { SearchField } from '../kit/search-field.tsx';
import { SegmentedControl } from '../kit/segmented-control.tsx';
import { ShareButton } from '../kit/share-button.tsx';
import { shortcutLabel } from '../kit/shortcut-label.ts';
import { Spinner } from '../kit/spinner.tsx';
import { TextField } from '../kit/text-field.tsx';
import { Toggle } from '../kit/toggle.tsx';
import { t } from '../kit/translator.ts';
import styles from './controls.module.css';
import type { Specimens } from './frame/groups.ts';
import { words } from './frame/words.ts';

const nothing = () => {};
const KINDS = ['primary', 'danger', 'secondary', 'quiet', 'link'] as const;
const PROVIDERS: MarkedProvider[] = ['noriva', 'claude', 'codex', 'tovra', 'acp:antigravity', 'acp:gemini'];
const MARK_SIZES = ['xs', 'sm', 'md', undefined, 'lg'] as const;

function Buttons() {
  return KINDS.map((kind) => (
    <div key={kind} className={styles.row}>
      <Button kind={kind}>{t('common.save')}</Button>
      <Button kind={kind} disabled>
        {t('common.save')}
      </Button>
      <Button kind={kind} size="small">
        {t('common.try-again')}
      </Button>
    </div>
  ));
}

function IconButtons() {
  const [open, setOpen] = useState(false);
  return (
    <>
      <IconButton icon="menuDots" label={t('agent.more')} expanded={open} onClick={() => setOpen(!open)} />
      <IconButton icon="close" label={t('common.close')} onClick={nothing} />
      <IconButton icon="close" label={t('common.close')} disabled onClick={nothing} />
      <IconButton icon="close" label={t('common.close')} small onClick={nothing} />
      <ShareButton onClick={nothing} />
      <ShareButton disabledReason={words.sentence} onClick={nothing} />
    </>
  );
}

/** Asked about, the item's button is linked to the pane beside the screen. */
function Asking() {
  const item: AskItem = { kind: 'session', id: 'harbour', title: words.title };
  const [about, setAbout] = useState<AskItem>();
  return (
    <AskPaneContext value={{ about, shown: nothing }}>
      <AskNorivaButton item={item} onAsk={() => setAbout(about ? undefined : item)} />
      <AskNorivaButton onAsk={nothing} />
      <AskNorivaButton disabledReason={words.sentence} onAsk={nothing} />
    </AskPaneContext>
  );
}

function Toolbar() {
  return (
    <DetailActions
      specific={<IconButton icon="trash" label={t('common.delete')} onClick={nothing} />}
      ask={<AskNorivaButton onAsk={nothing} />}
      share={<ShareButton onClick={nothing} />}
      more={<IconButton icon="menuDots" label={t('agent.more')} onClick={nothing} />}
    />
  );
}

const VIEWS = ['sessions', 'todos', 'files'] as const;
type View = (typeof VIEWS)[number];

function Segments() {
  const [view, setView] = useState<View>('todos');
  const options = VIEWS.map((value) => ({ value, label: t(`settings.pane.${value}`) }));
  const counted = options.map((option, place) => ({ ...option, count: place * 12 }));
  const long = options.map((option) => ({ ...option, label: words.longTitle }));
  return (
    <>
      <SegmentedControl label={words.title} fitted options={options} value={view} onChange={setView} />
      <SegmentedControl label={words.title} radio fitted options={counted} value={view} onChange={setView} />
      <div className={styles.pane}>
        <SegmentedControl label={words.title} options={options} value={view} onChange={setView} />
        <SegmentedControl label={words.title} options={long} value={view} onChange={setView} />
      </div>
    </>
  );
}

function Chips() {
  const [view, setView] = useState<View>('sessions');
  const options = VIEWS.map((value) => ({ value, label: t(`settings.pane.${value}`) }));
  return <FilterChips label={words.title} options={options} value={view} onChange={setView} />;
}

function Toggles() {
  const [on, setOn] = useState(true);
  return (
    <>
      <Toggle label={words.title} checked={on} onChange={setOn} />
      <Toggle label={words.title} checked={!on} onChange={(checked) => setOn(!checked)} />
      <Toggle label={words.title} checked disabled onChange={nothing} />
      <Toggle label={words.title} checked={false} disabled onChange={nothing} />
    </>
  );
}

function Fields() {
  const [text, setText] = useState('');
  return (
    <div className={styles.pane}>
      <SearchField label={t('sidebar.search')} value={text} onChange={setText} />
      <SearchField label={t('sidebar.search')} value={words.longTitle} onChange={nothing} />
      <TextField label={words.title} />
      <TextField label={words.title} defaultValue={words.longTitle} />
      <TextField label={words.title} disabled />
      <Checkbox>{words.sentence}</Checkbox>
      <InlineError>{words.sentence}</InlineError>
    </div>
  );
}

function AgentMarks() {
  return MARK_SIZES.map((size) => (
    <div key={size ?? ''} className={styles.row}>
      {PROVIDERS.map((provider) => (
        <AgentMark key={provider} provider={provider} size={size} />
      ))}
    </div>
  ));
}

function Signs() {
  return (
    <>
      <Dot />
      <Dot tone="success" />
      <Dot tone="warning" />
      <Dot tone="danger" />
      <Dot tone="accent" />
      <Dot tone="need" />
      <WorkingDot />
      <LiveRing />
      <LiveRing still />
      <Spinner />
      <NeedsYouCount count={3} />
      <NeedsYouCount count={128} />
      <NeedsYouCount count={1} failed />
      <NeedsYouCount count={3} place="row" />
      <NeedsYouCount count={1} failed place="row" />
      <Kbd>{shortcutLabel('⇧⌘N', false)}</Kbd>
      <Kbd>{shortcutLabel('⇧⌘N', true)}</Kbd>
      <Avatar name={words.person} />
    </>
  );
}

export const specimens: Specimens = {
  Buttons,
  'Icon buttons': IconButtons,
  'Asking Noriva': Asking,
  "A detail's actions": Toolbar,
  'Segmented control': Segments,
  'Filter chips': Chips,
  Toggles,
  Fields,
  'Agent marks': AgentMarks,
  'Small signs': Signs,
};
