import { colors } from '../theme';

// `:where` has no specificity, so a control can show its focus in its own way by setting an outline. The ring follows
// the corners of the control, which often has none itself, but round content.
const rule = `:where(:focus-visible){outline:2px solid ${colors.primary};outline-offset:2px}
:where(:focus-visible:not(input,textarea)){border-radius:12px}
:where([data-ring=light] :focus-visible){outline-color:${colors.white}}`;

const sheet = document.createElement('style');
sheet.textContent = rule;
document.head.append(sheet);

/** For coloured backgrounds, on which the usual ring can't be seen. */
export const lightRing = { dataSet: { ring: 'light' } };
