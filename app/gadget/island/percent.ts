/** A fraction in whole percent, rounded up. The product alone would make 8 of 0.07. */
export const percentOf = (fraction: number): number => Math.ceil(Number((fraction * 100).toFixed(6))) || 0
