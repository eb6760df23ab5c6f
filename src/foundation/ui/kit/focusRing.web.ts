import { colors } from '../theme';

// `:where` weighs nothing, so a control that shows its focus in its own way only sets its own outline.
const rule = `:where(:focus-visible){outline:2px solid ${colors.primary};outline-offset:2px}`;

const sheet = document.createElement('style');
sheet.textContent = rule;
document.head.append(sheet);
