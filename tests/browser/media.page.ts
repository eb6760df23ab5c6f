/** Exports for `media.check.ts`, which runs them in a browser. */
export { setupKeys } from '@/keys/keyRing';
export { cachedImage, mediaSource } from '@/media/mediaSource';
export { setOwnCamera } from '@/media/ownCamera';
export { pickMedia, pickPhoto } from '@/media/pick';
export { lockForUpload, preparePhoto } from '@/media/prepare';
export { uploadFileParts } from '@/media/upload';
export { startChat } from '@/messaging/chatService';
export { files } from '@/platform/files';
export { secureItems } from '@/platform/secureItems';
export { requestCode, verifyCode } from '@/session/codeSignIn';
export { saveProfile } from '@/session/ownProfile';
export { session } from '@/session/sessionState';
export { startSession } from '@/session/startUp';
