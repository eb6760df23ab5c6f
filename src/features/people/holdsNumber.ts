/** Whether what somebody typed is a part of this phone number. Numbers are shown in groups, and typed so. */
export const holdsNumber = (phone: string | null, typed: string): boolean =>
  !!phone?.includes(typed.replace(/[\s().-]/g, '') || typed);
