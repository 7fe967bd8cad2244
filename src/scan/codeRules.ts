import { GET_SYSTEM_PARAM, GET_SYSTEM_PARAMS, type ParameterCode } from '@/api'
import { hasBatches } from '@/batches'
import { onlyScanned } from './assumed'

type Settings = Partial<Record<ParameterCode, string | string[]>>

/** How the chain's codes are built. Lengths that it doesn't use are Infinity. */
export interface CodeRules {
  /**
   * How codes of single pieces are used: not at all, beside typed quantities ("partly"), or for every piece from the
   * supplier to the customer ("whole").
   */
  uniqueMode: '' | 'partly' | 'whole'
  /** A code of this length or longer may belong to a single piece. */
  uniqueLength: number
  /** Whether codes of single pieces are on a list. Otherwise each is a barcode followed by `serialLength` digits. */
  isUniqueListed: boolean
  serialLength: number
  hasBatches: boolean
  /** A code of this length ends with a batch number … */
  batchLength: number
  /** … of this length. */
  batchNoLength: number
  /** The properties of goods that are shown. */
  propertyIds: string[]
}

const lengthOf = (value: unknown) => Number(value) || Infinity

/** How the chain uses codes of single pieces. */
export const uniqueModeIn = ({ Sys0025, Sys0026 }: Settings): CodeRules['uniqueMode'] =>
  Sys0025 !== '1' ? '' : Sys0026 === onlyScanned ? 'whole' : 'partly'

/**
 * Whether the quantity of these goods is the number of their scanned codes, and can't be typed: always if such goods
 * are only scanned, otherwise once a piece was scanned by its code.
 */
export const isByCodes = (
  { uniqueMgt }: { uniqueMgt?: boolean },
  codes: readonly unknown[],
  mode: CodeRules['uniqueMode'],
) => !!uniqueMgt && (mode === 'whole' || (mode === 'partly' && codes.length > 0))

export function readRules(parameters: Settings): CodeRules {
  const { Sys0027, Sys0028, Sys0035, Sys0036, Sys0082, Sys0105 } = parameters
  return {
    uniqueMode: uniqueModeIn(parameters),
    uniqueLength: lengthOf(Sys0027),
    isUniqueListed: Sys0082 === '0',
    serialLength: Number(Sys0028) || 0,
    hasBatches: hasBatches(parameters),
    batchLength: lengthOf(Sys0036),
    batchNoLength: Number(Sys0035) || 0,
    propertyIds: [Sys0105 ?? []].flat().filter(Boolean),
  }
}

/** The rules of an organisation. */
export const loadCodeRules = async (ouId: number) => readRules(await GET_SYSTEM_PARAMS({ ouId, hasMultialed: true }))

/** How the chain uses codes for single pieces of these goods: "whole", the strictest mode, if this can't be loaded. */
export const uniqueModeOf = async (
  { uniqueMgt }: { uniqueMgt?: boolean },
  ouId: number,
): Promise<CodeRules['uniqueMode']> =>
  uniqueMgt
    ? GET_SYSTEM_PARAM({ ouId }).then(
        (parameters) => readRules(parameters).uniqueMode,
        () => 'whole',
      )
    : ''

/** What a code may stand for, depending on where it is scanned. */
interface Place {
  hasUnique: boolean
  /** Set to any value if batches matter on this page. */
  batchConfig?: unknown
}

export interface Reading {
  barcode: string
  productUniqueCode: string
  batchNo: string
}

/** What a code stands for, judged by its length, after it was found on no list. */
export function readCode(code: string, rules: CodeRules, { hasUnique, batchConfig }: Place): Reading {
  const cut = (tail: number) => code.slice(0, code.length - tail)
  if (mayBeUnique(code, rules, hasUnique) && !rules.isUniqueListed) {
    return { barcode: cut(rules.serialLength), productUniqueCode: code, batchNo: '' }
  }
  if (rules.hasBatches && batchConfig && code.length >= rules.batchLength) {
    const barcode = cut(rules.batchNoLength)
    return { barcode, productUniqueCode: '', batchNo: code.slice(barcode.length) }
  }
  return { barcode: code, productUniqueCode: '', batchNo: '' }
}

/**
 * Whether a code has a number of digits that no label has, because it is a part of a code, or two codes in one. Without
 * set lengths, labels may have any length.
 */
export function isCutOff(code: string, { uniqueLength, batchLength }: CodeRules) {
  const shortest = Math.min(uniqueLength, batchLength)
  return shortest < Infinity && /^\d+$/.test(code) && ![8, 12, 13, 14].includes(code.length) && code.length < shortest
}

/** Whether a code may belong to a single piece. Listed codes may, even if no length is set for them. */
export const mayBeUnique = (
  code: string,
  { uniqueMode, uniqueLength, isUniqueListed }: CodeRules,
  hasUnique: boolean,
) => !!uniqueMode && hasUnique && (code.length >= uniqueLength || (isUniqueListed && uniqueLength === Infinity))
