export { EscrowPanel } from './EscrowPanel';
export { MoneyBubble } from './MoneyBubble';
export { PayBubble } from './PayBubble';
export { PaySheet } from './PaySheet';
export { RequestForm } from './RequestForm';
export { TestBanner } from './TestBanner';
