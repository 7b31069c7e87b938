export { GET_POINTS_BASEINFO, SET_POINTS_CONFIG, usePoints } from '../runtime/store'

/** The fee that a transfer shows; the service takes its own. */
export function transferFee(amount: number, percent: number): number {
  const fee = (amount * percent) / 100
  return fee > 1 ? Math.floor(fee) : 1
}
