/** Sends one message to many customers. See README.md. */
export { chosenAudience, keepAudience, type Audience, type Condition } from './audience'
export { default as ChooserFrame } from './ChooserFrame.vue'
export { default as ConditionGroup } from './ConditionGroup.vue'
export { noChoice } from './conditions'
export { itemName, massChatPage, massLogPage, massTry, type SendState } from './items'
export { sendToMany } from './sendToMany'
export { default as TickLine } from './TickLine.vue'
export { useChooser } from './useChooser'
