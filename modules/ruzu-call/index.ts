import { requireOptionalNativeModule } from 'expo';
import { fileWork } from './fileWork';
import type { NativeModule } from './operations';

export type * from './operations';

/** In a build without the module only the work on files is done; the rest counts as missing. */
export const nativeModule: NativeModule | null = requireOptionalNativeModule<NativeModule>('RuzuCall') ?? fileWork;
