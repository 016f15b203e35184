/** The buttons that the resting bar opens under the pointer, and the tip that names them and teaches the keys. */
import type { BarConfig } from '../../../main/dictation/bar/bar-bridge.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import { KeyCap, KeyText } from '../key-text.tsx';
import { t } from '../translator.ts';
import styles from './tools.module.css';
import type { Tool } from './use-hover.ts';

/**
 * `as const` keeps each icon name and catalog key as a literal type, not just a string.
 */
const TOOLS = {
  dictate: { icon: 'mic', label: 'dictation-bar.dictate' },
  meeting: { icon: 'notes', label: 'dictation-bar.meeting-notes' },
  open: { icon: 'norivaRing', label: 'dictation-bar.open-noriva' },
} as const;

/** From the bar's start to the middle of its first button, and from there to the next. */
const FIRST_TOOL_PX = 15;
/**
 * The buttons' middles lie at 15, 43 and 71 pixels. With the meeting tool left out, the last one
 * moves up to 43.
 */
const TOOL_STEP_PX = 28;

/**
 * The order here is the order on the bar. The buttons are drawn from this list and the tip counts
 * its place in it, so both have to go through here to stay lined up.
 */
const toolsOf = ({ meetingNotes }: BarConfig): Tool[] =>
  meetingNotes ? ['dictate', 'meeting', 'open'] : ['dictate', 'open'];

interface ToolButtonsProps {
  config: BarConfig;
  hot: Tool | undefined;
  onPoint: (tool: Tool) => void;
  onPick: (tool: Tool) => void;
}

/**
 * `data-hot` is left out for the other tools by `undefined`, since React would write a plain false
 * as the text "false".
 */
export function ToolButtons({ config, hot, onPoint, onPick }: ToolButtonsProps) {
  return toolsOf(config).map((tool) => (
    <button
      key={tool}
      type="button"
      className={styles.tool}
      aria-label={t(TOOLS[tool].label)}
      data-hot={tool === hot || undefined}
      onPointerEnter={() => onPoint(tool)}
      onClick={() => onPick(tool)}
    >
      <Icon name={TOOLS[tool].icon} />
    </button>
  ));
}

export function Tip({ config, tool }: { config: BarConfig; tool: Tool }) {
  // The tool must be one that this config shows: for one that isn't there `indexOf` answers -1,
  // which gives 15 - 28 = -13.
  const along = FIRST_TOOL_PX + TOOL_STEP_PX * toolsOf(config).indexOf(tool);
  return (
    <div
      className={styles.tip}
      role="tooltip"
      style={config.dock === 'bottom' ? { left: along } : { top: along }}
    >
      {tool === 'dictate' ? <DictateTip config={config} /> : t(TOOLS[tool].label)}
    </div>
  );
}

function DictateTip({ config: { toggleKey, holdKey } }: { config: BarConfig }) {
  // Without a toggle key the tip teaches holding alone. With one, the toggle comes first and
  // holding is added below it if it has a key too.
  if (!toggleKey) return <KeyText text="dictation-bar.tip.dictate-hold" keyLabel={holdKey ?? ''} />;
  return (
    <>
      <p>
        {t('dictation-bar.tip.dictate')} · <KeyCap label={toggleKey} />
      </p>
      {holdKey && (
        <p className={styles.orHold}>
          <KeyText text="dictation-bar.tip.or-hold" keyLabel={holdKey} />
        </p>
      )}
    </>
  );
}
