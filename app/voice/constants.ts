/** The quality of a connection, as engines tell it. */
export const NETWORK_QUALITY = { good: 1, normal: 2, bad: 3 } as const
export type NetworkQuality = (typeof NETWORK_QUALITY)[keyof typeof NETWORK_QUALITY]
