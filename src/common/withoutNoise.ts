/** Without the binary rounding errors of calculated numbers: 27.4 - 17.3 is 10.1, not 10.099999999999998. */
export const withoutNoise = (value: number) =>
  // Large amounts have their errors before the tenth decimal. Whole numbers have none, and may be long ids.
  Number.isInteger(value) ? value : Number(Number(value.toFixed(10)).toPrecision(15))
