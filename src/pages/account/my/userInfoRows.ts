import type { UserInfo } from '@/store'

export interface InfoRow {
  key: string
  label: string
  value?: string
  /** The page that changes the value, where there is one. */
  page?: string
  /** The phone number is changed here, with codes. */
  isPhone?: boolean
}

const bluetoothPage = '/pages/Buyer/blueTooth/blueTooth'

/** The user's own record, row by row. The printer's row needs the page that finds printers. */
export function userInfoRows(
  user: Partial<UserInfo>,
  deviceName: string | undefined,
  hasPage: (address: string) => boolean,
): InfoRow[] {
  const rows: InfoRow[] = [
    { key: 'userName', label: '用户名称', value: user.userName, page: '/pages/Buyer/changeUsername/changeUsername' },
    { key: 'phoneNumber', label: '手机号码', value: user.phoneNumber, isPhone: true },
    { key: 'ouName', label: '所属公司', value: user.ouName },
    { key: 'email', label: '邮箱', value: user.email },
    { key: 'employeeName', label: '职员名称', value: user.employeeName },
    { key: 'employeeCode', label: '职员编码', value: user.employeeCode },
    { key: 'blueTooth', label: '蓝牙', value: deviceName, page: bluetoothPage },
  ]
  return rows.filter(({ page }) => !page || hasPage(page))
}
