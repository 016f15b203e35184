import { type MouseEvent, useContext } from 'react';
import { REFERENCE_KINDS } from '../../../main/conversation/message/item-reference.ts';
import { guidePageOf } from '../../../main/shell/guide/guide-site.ts';
import { useApi } from '../api.tsx';
import { SettingsLinksContext } from '../guide/settings-links.ts';
import { OpenReferenceContext } from '../references/open-reference.ts';
import { FileLinksContext, LiveCitesContext, SeekContext } from './contexts.ts';
import type { Surroundings } from './surroundings.ts';

/** A page can't help it when no browser opens: the link stays to be clicked again. */
const nothing = () => {};

/** What happens when something in a drawn text is clicked. The page itself never follows a link. */
export function useClicks(targetOf: Surroundings['targetOf']): (event: MouseEvent<HTMLElement>) => void {
  const { app } = useApi();
  const seek = useContext(SeekContext);
  const cites = useContext(LiveCitesContext);
  const files = useContext(FileLinksContext);
  const settings = useContext(SettingsLinksContext);
  const openReference = useContext(OpenReferenceContext);

  function openLink(address: string) {
    const settingsPlace = targetOf?.(address)?.target;
    const guidePage = guidePageOf(address);
    if (settingsPlace) settings?.open(settingsPlace.page, settingsPlace.subpage);
    else if (guidePage) app.openGuide(guidePage).catch(nothing);
    else if (address.startsWith('https://')) app.openExternal(address).catch(nothing);
  }

  return (event) => {
    const clicked = (attribute: string) => attributeAround(event, attribute);
    const address = clicked('href');
    if (address !== undefined) event.preventDefault();

    const ms = clicked('data-seek');
    if (ms !== undefined) return seek?.(Number(ms));

    const time = clicked('data-clock');
    const line = time && cites?.lines.get(time);
    if (line) return cites?.show(line);

    const output = clicked('data-output');
    if (output !== undefined) return files?.open(output);

    const kind = REFERENCE_KINDS.find((each) => each === clicked('data-reference'));
    const id = clicked('data-id');
    if (kind && id) return openReference?.({ kind, id });

    if (address !== undefined) openLink(address);
  };
}

/** An attribute of the clicked element, or of the nearest one around it that has it. */
function attributeAround(
  { target, currentTarget }: MouseEvent<HTMLElement>,
  name: string,
): string | undefined {
  const element = target instanceof Element ? target.closest(`[${name}]`) : null;
  return element && currentTarget.contains(element) ? (element.getAttribute(name) ?? undefined) : undefined;
}
