import { lazyViews } from '@/foundation/ui/lazyViews';

export const reportingView = lazyViews(() => import('./ui'));
export { type ReportEvidenceLine, reasonLabel, report } from './report';
