/*
 * Draws the card anew for each tooltip that the bridge sends.
 */
import { bridge } from './bridge.ts';
import { pageRoot } from './page-root.ts';
import { TooltipCard } from './pill/tooltip-card.tsx';

const root = pageRoot();
bridge.onTooltip((tooltip, edge) => root.render(<TooltipCard tooltip={tooltip} edge={edge} />));
