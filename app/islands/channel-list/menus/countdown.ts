const two = (value: number) => String(value).padStart(2, '0')

/** Seconds as hours, minutes and seconds, each with two digits: 3599 is "00:59:59". */
export const clockText = (seconds: number): string =>
  [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60].map(two).join(':')
