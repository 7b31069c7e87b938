/** What the service keeps of a transfer: a share of the amount in percent, at least 1. It only informs. */
export const transferFee = (amount: string, percent: number): number =>
  Math.max(1, Math.floor((Number(amount) * percent) / 100) || 1)
