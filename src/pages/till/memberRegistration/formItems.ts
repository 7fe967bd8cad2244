import type { FormValue } from '@/members'

/** A field as the chain has set it up. */
interface ConfiguredField {
  name: string
  title?: string
  tag: string
  value?: unknown
  required?: boolean
  placeholder?: string
  regList?: { pattern: string; message: string }[] | null
  regListDate?: { minDate: string; maxDate: string; message: string }[] | null
  options?: { code?: string; name: string }[] | null
}

/**
 * Fields that every member has, and those that the chain has added. Their names are assumed. If they are wrong, the
 * page says 注册表单没有加载完成.
 */
const groups = ['member_BASIC_DTOS', 'member_DEF_DTOS'] as const
export type RegisterConfig = Partial<Record<(typeof groups)[number], ConfiguredField[]>>

export interface FormItem extends ConfiguredField {
  /** Group and name: two groups may have a field of one name. */
  keyName: string
}
export const areaKey = 'member_BASIC_DTOSAdArea'

export const getConfig = (config: RegisterConfig | null): FormItem[] =>
  groups.flatMap((group) =>
    (config?.[group] ?? []).map((field) => {
      const keyName = group + field.name
      // The chain's area is known by its name, whatever kind of field it is set up as.
      return { ...field, keyName, tag: keyName === areaKey ? 'area' : field.tag }
    }),
  )

function fits(pattern: string, text: string) {
  try {
    return new RegExp(pattern).test(text)
  } catch {
    // A rule that can't be read must not keep members out.
    return true
  }
}

/** Why a value is invalid, in the chain's own words, or nothing. */
export function faultOf(
  { tag, required, placeholder, title, regList, regListDate }: FormItem,
  value: unknown,
): string | undefined {
  const text = String(value ?? '')
  if (!text.trim()) return required && tag !== 'switch' ? placeholder || title : undefined
  const wrong = regList?.find(({ pattern }) => !fits(pattern, text))
  if (wrong) return wrong.message
  const day = Date.parse(text)
  return regListDate?.find(({ minDate, maxDate }) => !(day >= Date.parse(minDate) && day <= Date.parse(maxDate)))
    ?.message
}

/** The form as the member system takes it. */
export function asItems(values: Record<string, unknown>): { items: FormValue[]; defItems: FormValue[] } {
  const [items, defItems] = groups.map((group) =>
    Object.entries(values).flatMap(([key, value]) =>
      key.startsWith(group) ? [{ name: key.slice(group.length), value }] : [],
    ),
  )
  return { items, defItems }
}

/** Ticks or unticks one of several choices. The ticked ones keep the order in which they are offered. */
export function checkboxChange({ options }: FormItem, value: unknown, name: string) {
  const ticked = String(value ?? '').split(',')
  return (options ?? [])
    .map((option) => option.name)
    .filter((option) => (option === name ? !ticked.includes(name) : ticked.includes(option)))
    .join(',')
}
