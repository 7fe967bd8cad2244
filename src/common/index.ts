export const formatText = (text: string, ...values: unknown[]) => text.replace(/\{(\d+)\}/g, (hole, i) => String(values[i] ?? hole))
export const GetDateTime = (v: number, _f: string) => new Date(v).toLocaleDateString("zh-CN",{year:"numeric",month:"2-digit",day:"2-digit"})
export const setUserTimeZone = (_r: () => number | undefined) => {}
