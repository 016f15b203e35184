import { schedule } from '../../main/base/schedule.ts';
import { bridge, t } from './bridge.ts';
import { createPanelPage } from './panel-page.ts';

/** All that this window knows. Components draw from its stores. */
export const page = createPanelPage({ bridge, t, now: () => Date.now(), schedule });
