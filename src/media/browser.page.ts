/** What the check in a real browser loads into its page. */
export { setupKeys } from '../keys/keyRing';
export { startChat } from '../messaging/chatService';
export { files } from '../platform/files';
export { secureItems } from '../platform/secureItems';
export { requestCode, verifyCode } from '../session/codeSignIn';
export { saveProfile } from '../session/ownProfile';
export { session } from '../session/sessionState';
export { startSession } from '../session/startUp';
export { cachedImage, mediaSource } from './mediaSource';
export { setOwnCamera } from './ownCamera';
export { pickMedia, pickPhoto } from './pick';
export { lockForUpload, preparePhoto } from './prepare';
export { uploadFileParts } from './upload';
