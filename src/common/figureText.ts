import { FLOAT_CALC } from './floatCalc'
import { AMONTDECIMAL } from './money'
import { FMONEYNoDecimal } from './numberFormat'

type Figure = string | number | null | undefined

const money = (value: string | number) => String(FMONEYNoDecimal(AMONTDECIMAL(value)))
const forms = {
  /** 1234.5 is "1,234.50". */
  money,
  /** 1234.5 is "1,234.50", and 0 only "0". */
  amount: (value: string | number) => (Number(value) ? money(value) : '0'),
  /** Keeps the number's decimals, and adds thousands separators. */
  number: (value: string | number) => String(FMONEYNoDecimal(value)),
  /** 0.1234 is "12.34%". */
  rate: (value: string | number) => `${AMONTDECIMAL(FLOAT_CALC.multiply(value, 100))}%`,
  /** 12.34 is "12.34%". */
  percent: (value: string | number) => `${value}%`,
  /** 12.5 is "12.50%". */
  percent2: (value: string | number) => `${AMONTDECIMAL(value)}%`,
}

/** Each figure names its form, because services send some rates as fractions and others as percentages. */
export type FigureForm = keyof typeof forms

/** A figure of a report. An unknown one is "-", never 0. */
export const figureText = (value: Figure, form: FigureForm = 'number') =>
  value === undefined || value === null || value === '' ? '-' : forms[form](value)

/** Whether a figure is bad news. A rate below zero is a fall or a loss. For amounts only the page can know. */
export const isFall = (value: Figure, form?: FigureForm) =>
  (form === 'rate' || form === 'percent' || form === 'percent2') && Number(value) < 0
