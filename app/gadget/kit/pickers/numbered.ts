/** The rows of a column that counts: "1年", "2年" … */
export const numbered = (from: number, to: number, unit: string) =>
  Array.from({ length: to - from + 1 }, (_, step) => ({ value: from + step, label: `${from + step}${unit}` }))
