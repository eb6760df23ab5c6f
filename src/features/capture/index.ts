import { NothingYet } from '@/foundation/ui/lazyViews';
import { captureView } from './views';

export const MediaPreview = captureView('MediaPreview', NothingYet);
export const PollForm = captureView('PollForm', NothingYet);
export const EventForm = captureView('EventForm', NothingYet);
export { captureView };
