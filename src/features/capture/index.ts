export { MediaPreview } from './MediaPreview';
