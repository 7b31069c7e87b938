import Decimal from 'decimal.js-light'

// The service counts money, bells and mileage in whole hundredths. What a person typed goes to it through `toHundredths`,
// since floating point makes 19.99 * 100 a fraction less than 1999.

/** What a person typed, in hundredths: "19.99" gives 1999. */
export const toHundredths = (amount: string | number): number =>
  new Decimal(amount || 0).times(100).toDecimalPlaces(0, Decimal.ROUND_DOWN).toNumber()

/** Hundredths as people write them, without idle zeros: 1990 gives "19.9". */
export const fromHundredths = (hundredths = 0): string => new Decimal(hundredths || 0).div(100).toString()

/** Hundredths with at least two decimals: 1990 gives "19.90". */
export const withCents = (hundredths = 0): string =>
  new Decimal(hundredths || 0).div(100).toFixed(2, Decimal.ROUND_DOWN)

/** From a million hundredths on, amounts show in ten thousands: 12345678 gives "12.34W". */
function inTenThousands(hundredths: number): string | undefined {
  if (hundredths < 1_000_000) return undefined
  return `${fromHundredths(Math.floor(hundredths / 10_000))}W`
}

/** An income figure: "0", "9.80", "12.34W". */
export const incomeText = (hundredths = 0): string =>
  hundredths ? (inTenThousands(hundredths) ?? withCents(hundredths)) : '0'

/** A balance of bells, which are counted whole: 250 gives "2.00". */
export const balanceText = (hundredths = 0): string =>
  hundredths ? (inTenThousands(hundredths) ?? `${Math.floor(hundredths / 100)}.00`) : '0'
