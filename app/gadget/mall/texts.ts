/** How long a role lasts that goods grant, as its days say it. */
export const validityText = (days: number): string => (days === -1 ? '永久' : `${days}天`)
