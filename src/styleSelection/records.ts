/** The header of a task and of each of its styles. */
export interface ProjectFields {
  devYear: number
  seasonName: string
  bandName: string
  brandName: string
  structName: string
  buyerName: string
}

/** A task to design a number of styles with one structure. */
export interface DesignTask extends ProjectFields {
  id: number
  ouId: number
  projectId: number
  seasonId: number
  seasonCode: string
  bandId: number
  skcQty: number
  uploadEndTime?: string
  /** Empty until a buyer has accepted it. */
  buyerId?: number
}

/** A style of a task, as the list of tasks shows it. */
export interface TaskStyle {
  id: number
  /** Where it is missing, `id` is the style's own. */
  skcId?: number
  pictureUrl: string
  /** The style's publication audit: "True" passed, "False" failed, empty not yet. */
  isPassed?: string
  designNo?: string
  /** False while its buyer is still working on it. */
  isPublished?: boolean
}

export const styleIdOf = ({ skcId, id }: TaskStyle) => skcId || id

/** A task with the styles that its buyer has made. */
export interface SkcTask extends DesignTask {
  taskStartTime?: string
  finishSkcQty?: number
  pictureUrl: TaskStyle[] | null
}

export interface StylePicture {
  id: number
  skcId?: number
  pictureUrl: string
}

/** A style in one colour, as it is saved. */
export interface Skc {
  id?: number
  taskId: number
  seq: number
  buyerId: number
  buyerName: string
  designNo: string
  skcName: string
  colorId: number
  colorName: string
  remark: string
  pictureUrl: StylePicture[]
  tagIdList: number[]
  tagNameList: string[]
  isPublished: boolean
}

/** The result of one audit. */
export interface Verdict {
  isPass: boolean
  checkNote?: string
  userName?: string
  checkTime?: string
}

export interface Score {
  userId: number
  userName: string
  score: number
  remark?: string
}

/** A style in one colour with its task and its results. */
export interface SkcDetail extends Omit<Skc, 'tagIdList' | 'tagNameList'>, ProjectFields {
  id: number
  ptagList: { ptagId: number; ptagName: string }[] | null
  scoreList?: Score[] | null
  compositeScore?: number
  /** The audit of the publication. */
  audit?: Verdict
  lastAudit?: Verdict
}

/** A style in the lists of scores and of the final audit. */
export interface StyleRow extends ProjectFields {
  /** The id of the style, not of its task. */
  taskId: number
  designNo: string
  /** 0 for none yet. */
  compositeScore: number
  pictureUrl: { pictureUrl: string }[] | null
  /** The publication audit in a word. */
  audit?: string
  /** The final audit: "通过", "未通过" or nothing. */
  checkStatus?: string
}

/** A buyer's progress with one task. */
export interface Schedule {
  taskId: number
  buyerName: string
  year: number
  seasonName: string
  bandName: string
  brandName: string
  structName: string
  /** The state of each stage; "进行中" is the present one. */
  skc: string
  uploadStyle: string
  issuedAudit: string
  lastChioce: string
  /** How many of the buyer's styles were approved. */
  rate?: string
}
