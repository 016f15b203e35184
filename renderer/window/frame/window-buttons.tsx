import { IconButton } from '../../kit/controls/icon-button.tsx';
import { shortcutLabel } from '../../kit/formats/shortcut-label.ts';
import { t } from '../../kit/translator.ts';

export interface HistoryControls {
  canGoBack: boolean;
  canGoForward: boolean;
  back: () => void;
  forward: () => void;
}

interface ControlButtonsProps {
  /** The sidebar shows only icons. */
  rail: boolean;
  onFlip: () => void;
  history: HistoryControls;
}

/** The title band's buttons. They keep their place, whatever lies under them. */
export function ControlButtons({ rail, onFlip, history }: ControlButtonsProps) {
  const flip = shortcutLabel('⌘B');
  return (
    <div className="window-buttons">
      <IconButton
        small
        icon="sidebarLeft"
        label={rail ? t('app.show-labels') : t('app.show-icons')}
        hint={rail ? t('app.show-labels-key', { key: flip }) : t('app.show-icons-key', { key: flip })}
        onClick={onFlip}
      />
      <IconButton
        small
        icon="chevronLeft"
        label={t('app.back')}
        hint={t('app.back-key', { key: shortcutLabel('⌘[') })}
        disabled={!history.canGoBack}
        onClick={history.back}
      />
      <IconButton
        small
        icon="chevronRight"
        label={t('app.forward')}
        hint={t('app.forward-key', { key: shortcutLabel('⌘]') })}
        disabled={!history.canGoForward}
        onClick={history.forward}
      />
    </div>
  );
}

/** The edge of a hidden list, which brings it back. */
export function ListTab({ gaveWay, onShow }: { gaveWay: boolean; onShow: () => void }) {
  const key = shortcutLabel('⌥⌘L');
  const hint = gaveWay ? t('app.show-list-gave-way-key', { key }) : t('app.show-list-key', { key });
  return (
    <div className="list-tab">
      <IconButton small icon="chevronRight" label={t('app.show-list')} hint={hint} onClick={onShow} />
    </div>
  );
}
