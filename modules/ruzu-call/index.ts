import { requireOptionalNativeModule } from 'expo';
import type { NativeModule } from './operations';

export type * from './operations';

/** Null in a build without the module. */
export const nativeModule: NativeModule | null = requireOptionalNativeModule<NativeModule>('RuzuCall');
