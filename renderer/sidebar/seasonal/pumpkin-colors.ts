import './pumpkin-colors.css';

export interface PumpkinColors {
  body: string;
  lobe: string;
  stem: string;
  leaf: string;
  /** The lines, each of which brings its own opacity. */
  ink: string;
  /** Behind the badge. */
  disc: string;
  orange: string;
  dark: boolean;
}

/** The pumpkin's colours in the page's present appearance. */
export function pumpkinColors(): PumpkinColors {
  const style = getComputedStyle(document.documentElement);
  const role = (name: string) => style.getPropertyValue(`--pumpkin-${name}`).trim();
  return {
    body: role('body'),
    lobe: role('lobe'),
    stem: role('stem'),
    leaf: role('leaf'),
    ink: role('ink'),
    disc: role('disc'),
    orange: role('orange'),
    dark: matchMedia('(prefers-color-scheme: dark)').matches,
  };
}
