/** A command beside printing: its act, the page values that its arguments fill, and whether it needs them. */
interface Command {
  act: string
  values: string[]
  needs?: number[]
  /**
   * The command only works in an app that runs on the printing PC itself. Elsewhere this text is logged and nothing is
   * sent.
   */
  onlyLocal?: string
}

const noWriting = '当前设备不能在打印电脑上写文件'
const noReading = '当前设备不能读取打印电脑上的文件'

const commands = {
  PRINT_DESIGN: { act: 'print_design', values: [], onlyLocal: '当前设备不能设计打印模板' },
  PRINT_SETUP: { act: 'print_setup', values: [], onlyLocal: '当前设备不能进行打印维护' },
  SAVE_TO_FILE: { act: 'savetofile', values: ['stf_file_name'], onlyLocal: noWriting },
  WRITE_FILE_TEXT: {
    act: 'writefiletext',
    values: ['write_file_mode', 'write_file_name', 'write_file_text'],
    needs: [1, 2],
    onlyLocal: noWriting,
  },
  GET_DIALOG_VALUE: {
    act: 'dialog',
    values: ['dialog_type', 'dialog_value'],
    onlyLocal: '当前设备不能读写打印电脑上的文件',
  },
  WRITE_PORT_DATA: { act: 'writeportdata', values: ['write_port_name', 'write_port_data'] },
  GET_FILE_TEXT: { act: 'getfiletext', values: ['get_file_name'], onlyLocal: noReading },
  IS_FILE_EXIST: { act: 'isfileexist', values: ['file_exist_name'], onlyLocal: noReading },
  GET_FILE_TIME: { act: 'getfiletime', values: ['file_time_name'], onlyLocal: noReading },
  GET_PRINT_INIFFNAME: { act: 'getiniffname', values: ['iniff_task_name'], onlyLocal: noReading },
  GET_VALUE: { act: 'dogetvalue', values: ['get_value_type', 'get_value_index'] },
  DO_ACTION: { act: 'doaction', values: ['do_action_name', 'do_action_value'] },
} satisfies Record<string, Command>

export type CommandName = keyof typeof commands
export const commandOf = (name: CommandName): Command => commands[name]
