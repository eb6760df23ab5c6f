/** The family that styles name for a face. The phone takes letters that the face lacks from its own by itself. */
export const typeface = (face: string): string => face;
