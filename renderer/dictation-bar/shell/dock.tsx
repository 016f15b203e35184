/*
 * Places the shell at its edge and turns what the pointer does there into calls on the bridge, the
 * setup and the hover state. The shape and the capsule come in as props; from them it derives
 * whether the bar rests, and with that whether it may be hovered, dragged or show its tools. A
 * tool that is picked goes through pick, which decides between a meeting, the app's window, the
 * setup and a dictation.
 */
import { type MouseEvent, type PointerEvent, useEffect, useRef } from 'react';
import type { BarConfig } from '../../../main/dictation/bar/bar-bridge.ts';
import { useBar, useBridgeState } from '../bar.ts';
import { RingConnectionIndicator } from '../ring/ring-connection-indicator.tsx';
import { needsSetup } from '../setup/setup-steps.ts';
import { t } from '../translator.ts';
import { unanswered } from '../waiting.ts';
import { CapsuleParts, PillParts } from './capsule-parts.tsx';
import styles from './shell.module.css';
import { Shell } from './shell.tsx';
import type { Capsule, ShellState } from './shell-state.ts';
import { Tip, ToolButtons } from './tools.tsx';
import type { Hover, Tool } from './use-hover.ts';

interface DockProps {
  shell: ShellState;
  capsule: Capsule;
  config: BarConfig;
  hover: Hover;
  /** On the resting bar, where it may begin a drag. */
  onPress: (event: PointerEvent) => void;
  onMeetingPicked: () => void;
}

/** The bar's place at its edge: the shell, what hangs on it, and what the pointer does there. */
export function Dock({ shell, capsule, config, hover, onPress, onMeetingPicked }: DockProps) {
  const { bridge, passThrough, setup } = useBar();
  const { permissions, ring } = useBridgeState();
  const place = useRef<HTMLElement>(null);
  // The two shapes that react to hovering and pressing; in the others those handlers are taken
  // off.
  const isResting = shell === 'handle' || shell === 'tools';
  // Both the shape and the capsule are asked, since a drag or a meeting handoff changes the shape
  // while the capsule is still hands-free.
  const hasButtons = shell === 'handsfree' && capsule.kind === 'handsfree' && !capsule.ring;

  function pick(tool: Tool): void {
    if (tool === 'meeting') {
      // The hover is closed and the parent told before the request goes out, so neither waits for
      // its answer.
      hover.close();
      onMeetingPicked();
      unanswered(bridge.meetingNotes());
    } else if (tool === 'open') unanswered(bridge.open('noriva'));
    else if (setup.state.get().open) setup.hide();
    else if (needsSetup(permissions)) setup.show();
    else unanswered(bridge.start());
  }

  // React misses a leaving whose element has just been replaced, as the shell's content is all the time.
  const { leave } = hover;
  // The listener sits on the section, which stays in place while the shell's content below it is
  // replaced. It is put on anew when leave changes, so it doesn't call an outdated one.
  useEffect(() => {
    const element = place.current;
    function left(): void {
      passThrough.pointAt(null);
      leave();
    }
    element?.addEventListener('pointerleave', left);
    return () => element?.removeEventListener('pointerleave', left);
  }, [passThrough, leave]);

  // Works in each shape, unlike the other pointer handlers. The default is prevented so that the
  // web view's own menu doesn't appear as well.
  function openMenu(event: MouseEvent): void {
    event.preventDefault();
    unanswered(bridge.menu('full'));
  }

  return (
    <section
      ref={place}
      className={styles.dock}
      aria-label={t('dictation-bar.handle')}
      data-raised
      data-hit={isResting || hasButtons || undefined}
      // A capsule may become the handle under a pointer that has entered long before.
      onPointerEnter={isResting ? hover.enter : undefined}
      onPointerMove={isResting && !hover.hot ? hover.enter : undefined}
      onPointerDown={isResting ? onPress : undefined}
      onContextMenu={openMenu}
    >
      <Shell
        state={shell}
        isStanding={config.dock !== 'bottom'}
        isArmed={'armed' in capsule && capsule.armed}
      >
        {shell === 'tools' && (
          <ToolButtons config={config} hot={hover.hot} onPoint={hover.pointAt} onPick={pick} />
        )}
        {shell === 'pill' && <PillParts />}
        {shell !== 'pill' && shell !== 'gone' && <CapsuleParts capsule={capsule} />}
      </Shell>
      {isResting && capsule.kind === 'none' && <RingConnectionIndicator ring={ring} />}
      {shell === 'tools' && hover.hot && <Tip config={config} tool={hover.hot} />}
    </section>
  );
}
