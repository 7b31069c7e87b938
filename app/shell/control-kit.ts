/** The parts of the control kit that templates use under the kit's own names; they load when one is first shown. */
import 'element-plus/es/components/base/style/css'
import 'element-plus/es/components/cascader/style/css'
import 'element-plus/es/components/collapse/style/css'
import 'element-plus/es/components/collapse-item/style/css'
import 'element-plus/es/components/option/style/css'
import 'element-plus/es/components/option-group/style/css'
import 'element-plus/es/components/popover/style/css'
import 'element-plus/es/components/select/style/css'
import 'element-plus/es/components/select-v2/style/css'
import 'element-plus/es/components/step/style/css'
import 'element-plus/es/components/steps/style/css'
import 'element-plus/es/components/tab-pane/style/css'
import 'element-plus/es/components/tabs/style/css'
import 'element-plus/es/components/tooltip/style/css'

export { ElCascader } from 'element-plus/es/components/cascader/index'
export { ElCollapse, ElCollapseItem } from 'element-plus/es/components/collapse/index'
export { ElPopover } from 'element-plus/es/components/popover/index'
export { ElOption, ElOptionGroup, ElSelect } from 'element-plus/es/components/select/index'
export { ElSelectV2 } from 'element-plus/es/components/select-v2/index'
export { ElStep, ElSteps } from 'element-plus/es/components/steps/index'
export { ElTabPane, ElTabs } from 'element-plus/es/components/tabs/index'
export { ElTooltip } from 'element-plus/es/components/tooltip/index'

type Kit = Omit<typeof import('./control-kit'), 'default'>

declare module 'vue' {
  interface GlobalComponents extends Kit {}
}
