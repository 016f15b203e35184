import { changeLinks, inlineRule, textToken } from './inline-rule.ts';

/** Links to the user guide that lead to settings of this window say so: "Settings › General". */
export const guideLinks = inlineRule('guide_links', ({ targetOf }) => {
  if (!targetOf) return undefined;
  return (children) =>
    changeLinks(children, ({ address, content }) => {
      const target = targetOf(address);
      return target ? [textToken(target.path)] : content;
    });
});
