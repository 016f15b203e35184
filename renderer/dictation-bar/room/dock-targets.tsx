import type { BlockedEdge, Point } from '../../../main/dictation/bar/bar-layout.ts';
import { type Store, useStore } from '../../kit/data/store.ts';
import { Icon } from '../../kit/icons/icon.tsx';
import styles from './dock-targets.module.css';
import { dockCentres, nearestDock, TARGET_LONG, TARGET_SHORT } from './nearest-dock.ts';
import { viewport } from './use-landing.ts';

const DOCKS = ['left', 'bottom', 'right'] as const;
const LYING = { width: TARGET_LONG, height: TARGET_SHORT };
const STANDING = { width: TARGET_SHORT, height: TARGET_LONG };

/** Where a dragged bar can go, and where it would go now. */
export function DockTargets({ blocked, pointer }: { blocked: BlockedEdge; pointer: Store<Point> }) {
  const at = useStore(pointer);
  const centres = dockCentres(viewport());
  const nearest = nearestDock(at, viewport(), blocked);
  return (
    <div className={styles.targets} data-raised>
      {DOCKS.filter((dock) => dock !== blocked).map((dock) => (
        <div
          key={dock}
          className={styles.target}
          data-target={dock}
          data-nearest={dock === nearest || undefined}
          style={{ left: centres[dock].x, top: centres[dock].y, ...(dock === 'bottom' ? LYING : STANDING) }}
        />
      ))}
      <Puck at={at} />
    </div>
  );
}

function Puck({ at }: { at: Point }) {
  return (
    <div className={styles.puck} style={{ transform: `translate(${at.x}px, ${at.y}px)` }}>
      <Icon name="norivaRing" />
    </div>
  );
}
