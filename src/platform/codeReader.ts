/** Whether the camera can read QR codes here. */
export const canReadCodes = async (): Promise<boolean> => true;

/** To be called before the camera looks for the first code. */
export const prepareReader = async (): Promise<void> => {};
