/** Whether this device has a camera to read QR codes. */
export const canReadCodes = async (): Promise<boolean> => true;

/** Loads the code reader. Call this before the camera looks for the first code. */
export const prepareReader = async (): Promise<void> => {};
